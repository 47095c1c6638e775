// Access to objects of which there is only one, usually through a static member `Share` of their class. All of these
// accessors return nullptr while the object does not exist.
//
// SharedInstance: for objects that live as long as the program, such as settings, sound, dialogs and the player's data.
// The first instance registers itself, survives scene changes and gives its object the name of its class. If a later scene
// contains another copy, that copy disables itself and destroys its object.
//
//     class UserSetting : public Component {
//     public:
//         static SharedInstance<UserSetting> Share;
//         void onCreate() override { if (!Share.registerFirst(*this)) return; … }
//
// CachedInstance: for objects that belong to one scene. The scene is searched at the first access, and the result is kept.
// SceneInstance: searches the scene at every access.
#pragma once

#include "engine/scene/world.h"

template <class T>
class SceneInstance {
public:
    T *get() const { return World::current().find<T>(); }
    T *operator->() const { return get(); }
    operator T *() const { return get(); }
};

template <class T>
class CachedInstance {
public:
    // Returns the instance that was set. If there is none, searches for the first active one and keeps it.
    T *get() const {
        if (!instance_)
            instance_ = World::current().find<T>();
        return instance_;
    }
    T *operator->() const { return get(); }
    operator T *() const { return get(); }
    void setInstance(T &instance) { instance_ = &instance; }

protected:
    mutable Ref<T> instance_;
};

template <class T>
class SharedInstance : public CachedInstance<T> {
public:
    explicit SharedInstance(const char *name) : name_(name) {}

    // Returns false if another instance is already registered. In that case `instance` has been disabled and its object
    // destroyed.
    bool registerFirst(T &instance) { return registerOrDestroy(instance, instance.object()); }
    // Like registerFirst, but a later copy destroys only its component. For a component that shares its object with others.
    bool registerFirstComponent(T &instance) { return registerOrDestroy(instance, instance); }

private:
    // Makes this the only instance of its class, which then stays when the scene changes. If there is one already, destroys the
    // new one and returns false.
    template <class ObjectOrComponent>
    bool registerOrDestroy(T &instance, ObjectOrComponent &destroyedIfDuplicate) {
        if (this->instance_ && this->instance_ != &instance) {
            instance.setEnabled(false);
            destroyedIfDuplicate.destroy();
            return false;
        }
        this->setInstance(instance);
        instance.object().surviveSceneChange();
        instance.object().setName(name_);
        return true;
    }

    const char *name_;
};
