#include "foundation/ui/object_pool.h"

#include "engine/scene/scene_class.h"

#include <algorithm>

SCENE_CLASS(ObjectPoolManager)

namespace {

constexpr int kDefaultSize = 30;
SharedInstance<ObjectPoolManager> sharedPools{"ObjectPoolManager"};

} // namespace

SceneObjectPool::SceneObjectPool(SceneObject &templateObject, int count, SceneObject &root)
    : template_(&templateObject), idleParent_(&SceneObject::create(templateObject.name(), &root)) {
    for (int i = 0; i < count; ++i) {
        idle_.push_back(&SceneObject::createCopy(templateObject, idleParent_));
        idle_.back()->setActive(false); // the template may be active
    }
}

SceneObjectPool::~SceneObjectPool() {
    if (idleParent_)
        idleParent_->destroy();
}

// Takes an idle copy of the template out of the pool, or creates one if there is none.
SceneObject &SceneObjectPool::Generate() {
    while (!idle_.empty() && !idle_.front())
        idle_.pop_front();
    if (idle_.empty()) {
        SceneObject &copy = SceneObject::createCopy(*template_);
        copy.setActive(true);
        return copy;
    }
    SceneObject &copy = *idle_.front();
    idle_.pop_front();
    copy.setActive(true);
    copy.swapWithLastSibling(); // removing the last child is fastest, and the order of idle copies does not matter
    copy.setParent(nullptr, false);
    return copy;
}

void SceneObjectPool::Recycle(SceneObject &copy) {
    copy.setActive(false);
    copy.setParent(idleParent_, false);
    idle_.push_back(&copy);
}

void SceneObjectPool::DestoryAll() {
    template_ = nullptr;
    for (const Ref<SceneObject> &copy : idle_)
        if (copy)
            copy->destroy();
    idle_.clear();
}

ObjectPoolManager &ObjectPoolManager::Share() {
    if (ObjectPoolManager *manager = sharedPools)
        return *manager;
    SceneObject *object = World::current().findObject("ObjectPoolManager");
    return (object ? *object : SceneObject::create("ObjectPoolManager")).add<ObjectPoolManager>();
}

void ObjectPoolManager::onCreate() {
    sharedPools.registerFirstComponent(*this);
}

SceneObjectPool &ObjectPoolManager::findOrCreatePool(SceneObject &templateObject, int size) {
    std::erase_if(pools_, [](const auto &pool) { return pool->isTemplateDestroyed(); });
    for (const auto &pool : pools_)
        if (pool->isFor(templateObject))
            return *pool;
    pools_.push_back(std::make_unique<SceneObjectPool>(templateObject, size, object()));
    return *pools_.back();
}

SceneObject &ObjectPoolManager::Generate(SceneObject &templateObject) {
    return findOrCreatePool(templateObject, kDefaultSize).Generate();
}

void ObjectPoolManager::Recycle(SceneObject &templateObject, SceneObject &copy) {
    for (const auto &pool : pools_)
        if (pool->isFor(templateObject)) {
            pool->Recycle(copy);
            return;
        }
}
