// TrackedComponent<T>: base class of a kind of component whose enabled instances the engine needs every frame. They are
// kept in a list, so that nobody has to search the tree for them.
#pragma once

#include "engine/scene/component.h"

#include <algorithm>
#include <vector>

template <class T>
class TrackedComponent : public Component {
public:
    // In the order in which they were enabled.
    static const std::vector<T *> &allEnabled() { return list().enabled; }
    // Increases whenever a component is enabled or disabled, and with each call of markListChanged.
    static std::uint32_t listVersion() { return list().version; }
    static void markListChanged() { ++list().version; }

    void onEnable() override {
        list().enabled.push_back(static_cast<T *>(this));
        markListChanged();
    }
    void onDisable() override {
        std::erase(list().enabled, static_cast<T *>(this));
        markListChanged();
    }

private:
    struct List {
        std::vector<T *> enabled;
        std::uint32_t version = 1;
    };
    static List &list() {
        static List componentList;
        return componentList;
    }
};
