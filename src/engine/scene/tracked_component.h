// Listed<T>: a component of which the engine needs all enabled ones every frame, without searching the tree.
#pragma once

#include "engine/scene/component.h"

#include <algorithm>
#include <vector>

template <class T>
class TrackedComponent : public Component {
public:
    // In the order in which they were enabled. Its version goes up with every change.
    static const std::vector<T *> &allEnabled() { return list().all; }
    static std::uint32_t listVersion() { return list().version; }
    static void markListChanged() { ++list().version; }

    void onEnable() override {
        list().all.push_back(static_cast<T *>(this));
        markListChanged();
    }
    void onDisable() override {
        std::erase(list().all, static_cast<T *>(this));
        markListChanged();
    }

private:
    struct List {
        std::vector<T *> all;
        std::uint32_t version = 1;
    };
    static List &list() {
        static List enabled;
        return enabled;
    }
};
