// The long-lived single instances of the program: settings, sound, dialogs, the player's data.
//
//     class UserSetting : public Component {
//     public:
//         static SharedInstance<UserSetting> Share;
//         void onCreate() override { if (!Share.registerFirst(*this)) return; … }
//
// The first instance registers itself, survives scene changes and names its object after its class; a later
// copy disables itself and destroys its object. The reference is none again once the instance is gone.
#pragma once

#include "engine/scene/world.h"

template <class T>
class SharedInstance {
public:
    explicit SharedInstance(const char *name) : name_(name) {}

    // The registered instance, else the first active one in the loaded scenes, which is then remembered.
    T *get() const {
        if (!instance_)
            instance_ = World::current().find<T>();
        return instance_;
    }
    T *operator->() const { return get(); }
    operator T *() const { return get(); }
    explicit operator bool() const { return get() != nullptr; }

    // False: another one was first, and this one is on its way out.
    bool registerFirst(T &instance) { return registerOrEnd(instance, instance.object()); }
    // For one that shares its object with others: a later copy ends alone.
    bool registerFirstComponent(T &instance) { return registerOrEnd(instance, instance); }

private:
    template <class Ended>
    bool registerOrEnd(T &instance, Ended &ended) {
        if (instance_ && instance_ != &instance) {
            instance.setEnabled(false);
            ended.destroy();
            return false;
        }
        instance_ = &instance;
        instance.object().surviveSceneChange();
        instance.object().setName(name_);
        return true;
    }

    const char *name_;
    mutable Ref<T> instance_;
};
