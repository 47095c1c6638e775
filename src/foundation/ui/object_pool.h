// Pools of objects that are used again and again. ObjectPoolManager keeps copies of scene templates, one pool for each
// template; ObjectPool<T> keeps plain objects of one class for the whole program.
#pragma once

#include "engine/scene/share.h"

#include <deque>
#include <memory>
#include <vector>

class SceneObjectPool {
public:
    SceneObjectPool(SceneObject &templateObject, int count, SceneObject &root);
    ~SceneObjectPool();
    SceneObject &Generate();
    void Recycle(SceneObject &copy);
    // The end of the pool. Copies that are out stay with whoever has them.
    void DestoryAll();
    bool isFor(const SceneObject &templateObject) const { return template_.life() == templateObject.life(); }
    bool templateGone() const { return !template_; }

private:
    Ref<SceneObject> template_, holder_; // idle copies wait under the holder
    std::deque<Ref<SceneObject>> idle_;
};

class ObjectPoolManager : public Component {
public:
    // Makes itself on first use.
    static ObjectPoolManager &Share();

    // Does nothing for a template that has a pool already.
    void AddPool(SceneObject &templateObject, int size) { poolOf(templateObject, size); }
    SceneObject &Generate(SceneObject &templateObject);
    void Recycle(SceneObject &templateObject, SceneObject &copy);

    void onCreate() override;

private:
    SceneObjectPool &poolOf(SceneObject &templateObject, int size);
    std::vector<std::unique_ptr<SceneObjectPool>> pools_;
};

template <class T>
class ObjectPool {
public:
    static std::unique_ptr<T> Claim() {
        if (pool().empty())
            return std::make_unique<T>();
        std::unique_ptr<T> last = std::move(pool().back());
        pool().pop_back();
        return last;
    }
    static void Release(std::unique_ptr<T> &instance) {
        if (instance)
            pool().push_back(std::move(instance));
    }
    static void Warmup(int count) {
        std::vector<std::unique_ptr<T>> claimed;
        for (int i = 0; i < count; ++i)
            claimed.push_back(Claim());
        for (auto &instance : claimed)
            Release(instance);
    }
    static void Clear() { pool().clear(); }
    static int GetSize() { return static_cast<int>(pool().size()); }

private:
    static std::vector<std::unique_ptr<T>> &pool() {
        static std::vector<std::unique_ptr<T>> instances;
        return instances;
    }
};
