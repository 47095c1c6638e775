// Component: base class of everything that gives a scene object its behaviour or appearance: screens, widgets, cameras, the
// logic of the table.
//
// The engine calls these functions in this order:
//   onCreate              once, when the object becomes active for the first time. All objects of a scene are created before
//                         any of them starts.
//   onStart               once, before the component is first drawn
//   onFrame, onFixedStep  repeatedly, while the component is enabled and its object is active
//   onDestroy             once, if onCreate was called
// onEnable and onDisable are called whenever "enabled and object active" changes. Other objects may call a component's own
// functions before onCreate.
#pragma once

#include "engine/scene/math.h"
#include "engine/scene/ref.h"
#include "engine/scene/task.h"

#include <functional>
#include <string>

class SceneObject;
class World;

class Component : public Referable {
public:
    Component() = default;
    ~Component() override = default;

    SceneObject &object() const { return *object_; }
    const std::string &name() const; // of its object

    // The component's own flag, which does not depend on whether its object is active.
    bool enabled() const { return enabled_; }
    void setEnabled(bool enabled);
    bool isActiveAndEnabled() const;

    template <class T>
    T *component() const; // the first component of this type on the same object, or nullptr

    // Runs the task up to its first wait before it returns. If the object is inactive, it only logs an error.
    TaskHandle start(Task task);
    void stopAllTasks();
    // Calls the function after this much game time, in the next frame at the earliest. Deactivating the object does not
    // cancel the call, destroying the component does.
    void callLater(double seconds, std::function<void()> function);

    // Removes the component from its object, which stays.
    void destroy();

    virtual void onCreate() {}
    virtual void onStart() {}
    virtual void onEnable() {}
    virtual void onDisable() {}
    virtual void onFrame() {}
    virtual void onFixedStep() {}
    virtual void onDestroy() {}
    virtual void onPause(bool paused) { (void)paused; } // the program goes into the background or comes back
    virtual void onQuit() {}                            // before any object is destroyed

    // Input on its object by touch, mouse, keyboard or remote control; see SceneObject::click and the functions after it.
    virtual void onClick() {}
    virtual void onDoubleClick() {} // after the second click
    virtual void onPress(bool down) { (void)down; }
    virtual void onHover(bool over) { (void)over; }
    virtual void onSelect(bool selected) { (void)selected; }
    virtual void onDrag(Vec2 movement) { (void)movement; } // in canvas units, since the previous call
    virtual void onDragEnd() {}
    virtual void onWheel(float steps) { (void)steps; }

private:
    friend class SceneObject;
    friend class World;
    void end(); // calls onDestroy, stops the tasks and invalidates references

    SceneObject *object_ = nullptr;
    bool enabled_ = true;
    bool wasCreated_ = false;
    bool wasStarted_ = false;
    bool isRunning_ = false; // between onEnable and onDisable
    bool overridesOnFrame_ = false;
    bool overridesOnFixedStep_ = false;
    bool hasTasks_ = false;
    bool overridesOnDrag_ = false;
};

// Whether a class overrides these functions. The world only calls them on components that do.
template <class T>
constexpr bool kOverridesOnFrame = !std::is_same_v<decltype(&T::onFrame), void (Component::*)()>;
template <class T>
constexpr bool kOverridesOnDrag = !std::is_same_v<decltype(&T::onDrag), void (Component::*)(Vec2)>;
template <class T>
constexpr bool kOverridesOnFixedStep = !std::is_same_v<decltype(&T::onFixedStep), void (Component::*)()>;
