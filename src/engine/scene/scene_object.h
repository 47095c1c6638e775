// SceneObject: one named node of the scene's tree, with a place, an active flag, a layer and components.
// The tree owns its objects; everything else refers to them through Ref.
#pragma once

#include "engine/scene/component.h"
#include "engine/scene/math.h"
#include "engine/scene/ref.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class World;

class SceneObject final : public Referable {
public:
    // A new object at the top level of the current world or under `parent`.
    static SceneObject &create(std::string name, SceneObject *parent = nullptr);
    // A new object that stands in no world and so is inactive, until adopted by addChild or World::add.
    static std::unique_ptr<SceneObject> createDetached(std::string name);
    // A copy of a template with everything below it: field values, places, active states and names are kept,
    // references within the template point into the copy. It stands under `parent`, or at the top level.
    static SceneObject &createCopy(const SceneObject &templateObject, SceneObject *parent = nullptr);

    ~SceneObject() override;

    const std::string &name() const { return name_; }
    void setName(std::string name) { name_ = std::move(name); }

    SceneObject *parent() const { return parent_; }
    std::span<const std::unique_ptr<SceneObject>> children() const { return children_; }
    std::size_t childCount() const { return children_.size(); }
    SceneObject *child(std::size_t index) const { return index < children_.size() ? children_[index].get() : nullptr; }
    SceneObject *child(std::string_view name) const;
    SceneObject &addChild(std::unique_ptr<SceneObject> child);
    // None puts it at the top level. Keeping the world place changes the local one.
    void setParent(SceneObject *parent, bool keepWorldTransform = true);
    std::size_t siblingIndex() const;
    void setSiblingIndex(std::size_t index);
    // Changes places with the last sibling: from there an object leaves quickly, however many there are.
    void swapWithLastSibling();
    bool isInTreeOf(const SceneObject &ancestor) const; // true for itself too

    // Place relative to the parent.
    Vec3 localPosition() const { return localPosition_; }
    const Quat &localRotation() const { return localRotation_; }
    Vec3 localScale() const { return localScale_; }
    void setLocalPosition(Vec3 position);
    void setLocalRotation(const Quat &rotation);
    void setLocalAngles(Vec3 degrees) { setLocalRotation(rotationFromEuler(degrees)); }
    void setLocalScale(Vec3 scale);
    Mat4 localMatrix() const;

    // Place in the world.
    const Mat4 &worldMatrix() const;
    Vec3 position() const { return Vec3(worldMatrix()[3]); }
    Quat rotation() const;
    Vec3 angles() const { return eulerFromRotation(rotation()); }
    Vec3 worldScale() const;
    void setPosition(Vec3 position);
    void setRotation(const Quat &rotation);
    void setAngles(Vec3 degrees) { setRotation(rotationFromEuler(degrees)); }
    void rotateAround(Vec3 point, Vec3 axis, float degrees);
    // Goes up with every change of the world place; lets drawing code keep what it computed.
    std::uint32_t transformVersion() const;

    // The own flag, and whether it and all objects above are active in a world.
    bool activeSelf() const { return activeSelf_; }
    bool active() const { return active_; }
    void setActive(bool active);

    int layer() const { return layer_; }
    void setLayer(int layer) { layer_ = layer; }

    template <class T>
    T &add(); // creates the component inside the call when the object is active
    template <class T>
    T *component() const; // the first of this kind; T may be an interface
    template <class T>
    std::vector<T *> components() const;
    // Of this object and everything below it, in tree order.
    template <class T>
    std::vector<T *> componentsBelow(bool includeInactive = false) const;
    std::span<const std::unique_ptr<Component>> allComponents() const { return components_; }
    Component &addComponent(std::unique_ptr<Component> component, bool frameHook, bool fixedHook);

    // Does to the object what a tap, pointer or remote does; nothing on an inactive one.
    void click();
    void doubleClick();
    void press(bool down);
    void hover(bool over);
    void select(bool selected);
    void drag(Vec2 movement);
    void dragEnd();
    bool handlesDrags() const; // one of its components does something when it is dragged
    void wheel(float steps);

    // From this call on it is inactive, nothing finds it and references to it read none.
    void destroy();
    // Keeps this top-level object when another scene is loaded.
    void surviveSceneChange();
    bool survives() const { return survives_; }

private:
    friend class World;
    friend class Component;
    explicit SceneObject(std::string name) : name_(std::move(name)) {}

    std::unique_ptr<SceneObject> detach();
    void placeChanged();
    void updateActive();
    void collectActivated(std::vector<Ref<Component>> &components);
    void deactivate();
    void removeComponent(Component &component);
    void invalidateTree();
    template <class Call>
    void tell(Call call);

    std::string name_;
    SceneObject *parent_ = nullptr;
    std::vector<std::unique_ptr<SceneObject>> children_;
    std::vector<std::unique_ptr<Component>> components_;
    Vec3 localPosition_{0};
    Vec3 localScale_{1};
    Quat localRotation_{1, 0, 0, 0};
    mutable Mat4 worldMatrix_{1};
    mutable std::uint32_t placeVersion_ = 1;
    mutable bool placeDirty_ = true;
    mutable std::size_t siblingHint_ = 0; // where it stood when last asked
    int layer_ = 0;
    bool activeSelf_ = true;
    bool active_ = false;
    bool inWorld_ = false; // of top-level objects
    bool survives_ = false;
};

template <class T>
T &SceneObject::add() {
    auto component = std::make_unique<T>();
    static_cast<Component &>(*component).handlesDrags_ = kHandlesDrags<T>;
    return static_cast<T &>(addComponent(std::move(component), kHasFrameHook<T>, kHasFixedHook<T>));
}

template <class T>
T *SceneObject::component() const {
    for (const auto &component : components_)
        if (T *wanted = dynamic_cast<T *>(component.get()))
            return wanted;
    return nullptr;
}

template <class T>
std::vector<T *> SceneObject::components() const {
    std::vector<T *> found;
    for (const auto &component : components_)
        if (T *wanted = dynamic_cast<T *>(component.get()))
            found.push_back(wanted);
    return found;
}

template <class T>
std::vector<T *> SceneObject::componentsBelow(bool includeInactive) const {
    std::vector<T *> found;
    auto visit = [&](const SceneObject &object, auto &visitNext) -> void {
        if (!includeInactive && !object.active())
            return;
        for (const auto &component : object.components_)
            if (T *wanted = dynamic_cast<T *>(component.get()))
                found.push_back(wanted);
        for (const auto &child : object.children_)
            visitNext(*child, visitNext);
    };
    visit(*this, visit);
    return found;
}

template <class T>
T *Component::component() const {
    return object_->component<T>();
}
