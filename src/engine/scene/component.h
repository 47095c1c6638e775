// Component: what a scene object does. Screens, widgets, cameras and table logic are components.
//
// A component's moments, in order: onCreate (once, at the first activation of its object; all objects of a
// scene are created before any of them starts), onStart (once, before it is first drawn), onFrame and
// onFixedStep (while active and enabled), onDestroy. onEnable and onDisable come with every change of
// "active and enabled". Its operations may be called before it was created.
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
    const std::string &name() const; // its object's

    // Own switch; the object's is another one.
    bool enabled() const { return enabled_; }
    void setEnabled(bool enabled);
    bool isActiveAndEnabled() const;

    template <class T>
    T *component() const; // the first of this kind on the same object

    // Runs the task at once up to its first wait. An inactive owner starts nothing and logs an error.
    TaskHandle start(Task task);
    void stopAllTasks();
    // Calls the function after some game time, never inside this call. Hiding the object does not cancel it.
    void callLater(double seconds, std::function<void()> function);

    // Removes the component alone; its object stays.
    void destroy();

    virtual void onCreate() {}
    virtual void onStart() {}
    virtual void onEnable() {}
    virtual void onDisable() {}
    virtual void onFrame() {}
    virtual void onFixedStep() {}
    virtual void onDestroy() {}
    virtual void onPause(bool paused) { (void)paused; } // false: back from the background
    virtual void onQuit() {}                            // while all objects still live

    // What pointer and remote do to its object, see SceneObject::click and its kin.
    virtual void onClick() {}
    virtual void onDoubleClick() {} // after the second click
    virtual void onPress(bool down) { (void)down; }
    virtual void onHover(bool over) { (void)over; }
    virtual void onSelect(bool selected) { (void)selected; }
    virtual void onDrag(Vec2 movement) { (void)movement; } // canvas units since the last call
    virtual void onDragEnd() {}
    virtual void onWheel(float steps) { (void)steps; }

private:
    friend class SceneObject;
    friend class World;
    void end(); // its last moment

    SceneObject *object_ = nullptr;
    bool enabled_ = true;
    bool created_ = false;
    bool started_ = false;
    bool running_ = false; // between onEnable and onDisable
    bool hasFrameHook_ = false;
    bool hasFixedHook_ = false;
    bool hasTasks_ = false;
    bool handlesDrags_ = false;
};

// Whether a kind of component has a hook of its own, so that the loop calls only those that do.
template <class T>
constexpr bool kHasFrameHook = !std::is_same_v<decltype(&T::onFrame), void (Component::*)()>;
template <class T>
constexpr bool kHandlesDrags = !std::is_same_v<decltype(&T::onDrag), void (Component::*)(Vec2)>;
template <class T>
constexpr bool kHasFixedHook = !std::is_same_v<decltype(&T::onFixedStep), void (Component::*)()>;
