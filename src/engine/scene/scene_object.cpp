#include "engine/scene/scene_object.h"

#include "engine/scene/world.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace {

// Who hears that something ends may take out others, also such as had their turn: the search begins anew until none is
// left.
template <class List, class IsLeft, class Call>
void callAllLeft(const List &list, IsLeft isLeft, Call call) {
    for (bool found = true; found;) {
        found = false;
        for (std::size_t i = 0; i < list.size(); ++i)
            if (std::invoke(isLeft, *list[i])) {
                found = true;
                std::invoke(call, *list[i]);
            }
    }
}

} // namespace

SceneObject::~SceneObject() {
    // Components go before the object that they refer to, children before their parent.
    children_.clear();
    components_.clear();
}

SceneObject &SceneObject::create(std::string name, SceneObject *parent) {
    auto object = createDetached(std::move(name));
    return parent ? parent->addChild(std::move(object)) : World::current().add(std::move(object));
}

std::unique_ptr<SceneObject> SceneObject::createDetached(std::string name) {
    return std::unique_ptr<SceneObject>(new SceneObject(std::move(name)));
}

SceneObject *SceneObject::child(std::string_view name) const {
    for (const auto &child : children_)
        if (child->name_ == name)
            return child.get();
    return nullptr;
}

SceneObject &SceneObject::addChild(std::unique_ptr<SceneObject> child) {
    SceneObject &added = *child;
    added.parent_ = this;
    added.inWorld_ = false;
    added.siblingHint_ = children_.size();
    children_.push_back(std::move(child));
    added.placeChanged();
    added.updateActive();
    return added;
}

std::unique_ptr<SceneObject> SceneObject::detach() {
    ++World::current().treeVersion_;
    auto &siblings = parent_ ? parent_->children_ : World::current().topLevel_;
    const auto place = siblings.begin() + static_cast<std::ptrdiff_t>(siblingIndex());
    if (place == siblings.end())
        return nullptr;
    std::unique_ptr<SceneObject> self = std::move(*place);
    siblings.erase(place);
    parent_ = nullptr;
    inWorld_ = false;
    return self;
}

void SceneObject::setParent(SceneObject *parent, bool keepWorldTransform) {
    if (!alive() || parent == parent_ || (parent && (parent->isInTreeOf(*this) || !parent->alive())))
        return;
    const Vec3 worldPosition = position(), scale = worldScale();
    const Quat worldRotation = rotation();
    std::unique_ptr<SceneObject> self = detach();
    if (!self)
        return;
    // The active state follows only once the object stands in its new place.
    siblingHint_ = (parent ? parent->children_ : World::current().topLevel_).size();
    if (parent) {
        parent_ = parent;
        parent->children_.push_back(std::move(self));
    } else {
        inWorld_ = true;
        World::current().topLevel_.push_back(std::move(self));
    }
    placeChanged();
    if (keepWorldTransform) {
        const Vec3 above = parent ? parent->worldScale() : Vec3(1);
        for (int i = 0; i < 3; ++i)
            localScale_[i] = above[i] != 0 ? scale[i] / above[i] : localScale_[i];
        setRotation(worldRotation);
        setPosition(worldPosition);
    }
    updateActive();
}

std::size_t SceneObject::siblingIndex() const {
    const auto &siblings = parent_ ? parent_->children_ : World::current().topLevel_;
    if (siblingHint_ >= siblings.size() || siblings[siblingHint_].get() != this)
        for (siblingHint_ = 0; siblingHint_ < siblings.size() && siblings[siblingHint_].get() != this;)
            ++siblingHint_;
    return siblingHint_;
}

void SceneObject::setSiblingIndex(std::size_t index) {
    auto &siblings = parent_ ? parent_->children_ : World::current().topLevel_;
    const std::size_t now = siblingIndex();
    if (now >= siblings.size())
        return;
    index = std::min(index, siblings.size() - 1);
    ++World::current().treeVersion_;
    const auto first = siblings.begin();
    if (now < index)
        std::rotate(first + now, first + now + 1, first + index + 1);
    else
        std::rotate(first + index, first + now, first + now + 1);
}

void SceneObject::swapWithLastSibling() {
    auto &siblings = parent_ ? parent_->children_ : World::current().topLevel_;
    const std::size_t now = siblingIndex();
    if (now + 1 >= siblings.size())
        return;
    ++World::current().treeVersion_;
    std::swap(siblings[now], siblings.back());
    siblings[now]->siblingHint_ = now;
    siblingHint_ = siblings.size() - 1;
}

bool SceneObject::isInTreeOf(const SceneObject &ancestor) const {
    for (const SceneObject *object = this; object; object = object->parent_)
        if (object == &ancestor)
            return true;
    return false;
}

void SceneObject::setLocalPosition(Vec3 position) {
    if (localPosition_ == position)
        return;
    localPosition_ = position;
    placeChanged();
}

void SceneObject::setLocalRotation(const Quat &rotation) {
    if (localRotation_ == rotation)
        return;
    localRotation_ = rotation;
    placeChanged();
}

void SceneObject::setLocalScale(Vec3 scale) {
    if (localScale_ == scale)
        return;
    localScale_ = scale;
    placeChanged();
}

void SceneObject::placeChanged() {
    // A dirty object has only dirty ones below it.
    if (placeDirty_)
        return;
    placeDirty_ = true;
    for (const auto &child : children_)
        child->placeChanged();
}

Mat4 SceneObject::localMatrix() const {
    Mat4 local = glm::mat4_cast(localRotation_);
    for (int axis = 0; axis < 3; ++axis)
        local[axis] *= localScale_[axis];
    local[3] = Vec4(localPosition_, 1);
    return local;
}

const Mat4 &SceneObject::worldMatrix() const {
    if (placeDirty_) {
        worldMatrix_ = parent_ ? parent_->worldMatrix() * localMatrix() : localMatrix();
        placeDirty_ = false;
        ++placeVersion_;
    }
    return worldMatrix_;
}

std::uint32_t SceneObject::transformVersion() const {
    worldMatrix();
    return placeVersion_;
}

Quat SceneObject::rotation() const {
    return parent_ ? parent_->rotation() * localRotation_ : localRotation_;
}

Vec3 SceneObject::worldScale() const {
    return parent_ ? parent_->worldScale() * localScale_ : localScale_;
}

void SceneObject::setPosition(Vec3 position) {
    if (parent_ && glm::determinant(parent_->worldMatrix()) == 0)
        return; // in what is scaled to nothing all places are one
    setLocalPosition(parent_ ? Vec3(glm::inverse(parent_->worldMatrix()) * Vec4(position, 1)) : position);
}

void SceneObject::setRotation(const Quat &rotation) {
    setLocalRotation(parent_ ? glm::inverse(parent_->rotation()) * rotation : rotation);
}

void SceneObject::rotateAround(Vec3 point, Vec3 axis, float degrees) {
    const Quat turn = glm::angleAxis(glm::radians(degrees), glm::normalize(axis));
    const Quat turned = turn * rotation();
    setPosition(point + turn * (position() - point));
    setRotation(turned);
}

void SceneObject::setActive(bool active) {
    activeSelf_ = active;
    updateActive();
}

void SceneObject::updateActive() {
    const bool active = activeSelf_ && alive() && (parent_ ? parent_->active_ : inWorld_);
    if (active == active_)
        return;
    ++World::current().treeVersion_;
    if (!active) {
        deactivate();
        return;
    }
    // Its memory serves the next time; what wakes up may activate others meanwhile.
    static std::vector<Ref<Component>> spare;
    std::vector<Ref<Component>> components = std::exchange(spare, {});
    collectActivated(components);
    World::current().activate(components);
    components.clear();
    spare = std::move(components);
}

void SceneObject::collectActivated(std::vector<Ref<Component>> &components) {
    active_ = true;
    for (const auto &component : components_)
        components.push_back(component.get());
    for (const auto &child : children_)
        if (child->activeSelf_)
            child->collectActivated(components);
}

void SceneObject::deactivate() {
    active_ = false;
    // Unless somebody wakes it up again, or moves it to where it is awake.
    const auto runs = [this](const Component &component) { return !active_ && (component.running_ || component.hasTasks_); };
    callAllLeft(components_, runs, [](Component &component) {
        component.stopAllTasks();
        World::current().disable(component);
    });
    callAllLeft(children_, [this](const SceneObject &child) { return !active_ && child.active_; }, &SceneObject::deactivate);
}

Component &SceneObject::addComponent(std::unique_ptr<Component> component, bool frameHook, bool fixedHook) {
    Component &added = *component;
    added.object_ = this;
    added.hasFrameHook_ = frameHook;
    added.hasFixedHook_ = fixedHook;
    components_.push_back(std::move(component));
    if (active_)
        World::current().activate({Ref<Component>(&added)});
    return added;
}

void SceneObject::removeComponent(Component &component) {
    const auto place = std::find_if(components_.begin(), components_.end(),
                                    [&](const auto &own) { return own.get() == &component; });
    if (place == components_.end())
        return;
    World &world = World::current();
    world.deadComponents_.push_back(std::move(*place));
    components_.erase(place);
    world.disable(component);
    component.end();
}

void SceneObject::destroy() {
    if (!alive())
        return;
    World &world = World::current();
    std::unique_ptr<SceneObject> self = detach();
    if (!self)
        return;
    if (active_)
        deactivate();
    invalidateTree();
    world.dead_.push_back(std::move(self));
}

void SceneObject::invalidateTree() {
    callAllLeft(components_, &Component::alive, &Component::end);
    invalidateReferences();
    callAllLeft(children_, &SceneObject::alive, &SceneObject::invalidateTree);
}

void SceneObject::surviveSceneChange() {
    setParent(nullptr);
    survives_ = true;
}

template <class Call>
void SceneObject::tell(Call call) {
    if (!active_)
        return;
    std::vector<Ref<Component>> told;
    told.reserve(components_.size());
    for (const auto &component : components_)
        told.push_back(component.get());
    for (const auto &component : told)
        if (component && component->isActiveAndEnabled())
            call(*component);
}

void SceneObject::click() {
    tell([](Component &component) { component.onClick(); });
}
void SceneObject::doubleClick() {
    tell([](Component &component) { component.onDoubleClick(); });
}
void SceneObject::press(bool down) {
    tell([=](Component &component) { component.onPress(down); });
}
void SceneObject::hover(bool over) {
    tell([=](Component &component) { component.onHover(over); });
}
void SceneObject::select(bool selected) {
    tell([=](Component &component) { component.onSelect(selected); });
}
void SceneObject::drag(Vec2 movement) {
    tell([=](Component &component) { component.onDrag(movement); });
}
void SceneObject::dragEnd() {
    tell([](Component &component) { component.onDragEnd(); });
}
bool SceneObject::handlesDrags() const {
    return std::any_of(components_.begin(), components_.end(), [](const auto &c) { return c->handlesDrags_ && c->isActiveAndEnabled(); });
}
void SceneObject::wheel(float steps) {
    tell([=](Component &component) { component.onWheel(steps); });
}
