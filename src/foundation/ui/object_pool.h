// ObjectPoolManager: reuses copies of scene templates instead of creating and destroying them. Each template has its own pool.
#pragma once

#include "engine/scene/shared_instance.h"

#include <deque>
#include <memory>
#include <vector>

class SceneObjectPool {
public:
    SceneObjectPool(SceneObject &templateObject, int count, SceneObject &root);
    ~SceneObjectPool();
    SceneObject &Generate(); // takes an idle copy out of the pool, or creates one
    void Recycle(SceneObject &copy);
    // Ends the pool and destroys its idle copies. Copies that are in use stay.
    void DestoryAll();
    bool isFor(const SceneObject &templateObject) const { return template_.referenceId() == templateObject.referenceId(); }
    bool isTemplateDestroyed() const { return !template_; }

private:
    Ref<SceneObject> template_, idleParent_; // idle copies are children of idleParent_
    std::deque<Ref<SceneObject>> idle_;
};

class ObjectPoolManager : public Component {
public:
    // Returns the only instance, which is created on first use.
    static ObjectPoolManager &Share();

    // Creates a pool with this many copies. Does nothing if the template already has one.
    void AddPool(SceneObject &templateObject, int size) { findOrCreatePool(templateObject, size); }
    SceneObject &Generate(SceneObject &templateObject);
    void Recycle(SceneObject &templateObject, SceneObject &copy); // ignored if the template has no pool

    void onCreate() override;

private:
    SceneObjectPool &findOrCreatePool(SceneObject &templateObject, int size);
    std::vector<std::unique_ptr<SceneObjectPool>> pools_;
};
