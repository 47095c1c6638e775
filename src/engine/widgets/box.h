// Box: an upright rectangle around an object's place, and the one around all that an object shows.
#pragma once

#include "engine/scene/math.h"

#include <optional>

class SceneObject;

struct Box {
    Vec2 low{0}, high{0};
    static Box everywhere() { return {Vec2(-1e9f), Vec2(1e9f)}; }
    static Box ofCorners(Vec2 a, Vec2 b) { return {glm::min(a, b), glm::max(a, b)}; }
    Vec2 size() const { return high - low; }
    bool contains(Vec2 p) const { return p.x >= low.x && p.y >= low.y && p.x <= high.x && p.y <= high.y; }
    bool overlaps(const Box &other) const {
        return other.high.x > low.x && other.high.y > low.y && other.low.x < high.x && other.low.y < high.y;
    }
    Box common(const Box &other) const { return {glm::max(low, other.low), glm::min(high, other.high)}; }
    Box grown(float by) const { return {low - by, high + by}; }
    bool operator==(const Box &) const = default;
};

// Around the widgets in an object and, if wanted, on it, as seen from its place. Objects that are switched off count for
// nothing, a clipping panel for its window, an open list that lies over everything for nothing.
std::optional<Box> boxAround(const SceneObject &object, bool withItself);
