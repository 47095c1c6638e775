// ObjectPoolManager keeps copies of scene templates that are used again and again, one pool for each template.
#pragma once

#include "engine/scene/shared_instance.h"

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
    bool isFor(const SceneObject &templateObject) const { return template_.referenceId() == templateObject.referenceId(); }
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
