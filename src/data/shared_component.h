// For long-lived components that share their object with others: a later copy removes itself alone.
#pragma once

#include "engine/scene/share.h"

template <class T>
bool registerFirstComponent(SharedInstance<T> &share, T &instance) {
    if (share.registered() && share.registered() != &instance) {
        instance.setEnabled(false);
        instance.destroy();
        return false;
    }
    return share.registerFirst(instance);
}
