// The single instances that everybody reaches through a static `Share`. Each form reads none once its object is gone.
//
// SharedInstance: the long-lived ones of the program: settings, sound, dialogs, the player's data. The first instance
// registers itself, survives scene changes and names its object after its class; a later copy disables itself and destroys
// its object.
//
//     class UserSetting : public Component {
//     public:
//         static SharedInstance<UserSetting> Share;
//         void onCreate() override { if (!Share.registerFirst(*this)) return; … }
//
// CachedInstance: one that comes and goes with its scene; searched there once and remembered. SceneInstance: searched on
// every call.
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
    // The registered instance, else the first active one in the loaded scenes, which is then remembered.
    T *get() const {
        if (!instance_)
            instance_ = World::current().find<T>();
        return instance_;
    }
    T *operator->() const { return get(); }
    operator T *() const { return get(); }
    // In place of the one before.
    void setInstance(T &instance) { instance_ = &instance; }

protected:
    mutable Ref<T> instance_;
};

template <class T>
class SharedInstance : public CachedInstance<T> {
public:
    explicit SharedInstance(const char *name) : name_(name) {}

    // False: another one was first, and this one is on its way out.
    bool registerFirst(T &instance) { return registerOrEnd(instance, instance.object()); }
    // For one that shares its object with others: a later copy ends alone.
    bool registerFirstComponent(T &instance) { return registerOrEnd(instance, instance); }

private:
    template <class Ended>
    bool registerOrEnd(T &instance, Ended &ended) {
        if (this->instance_ && this->instance_ != &instance) {
            instance.setEnabled(false);
            ended.destroy();
            return false;
        }
        this->setInstance(instance);
        instance.object().surviveSceneChange();
        instance.object().setName(name_);
        return true;
    }

    const char *name_;
};
