// BoxCollider: the rectangle in which its object takes touches. The topmost one that is active and enabled under
// the pointer takes a touch; the parts that a panel clips away take none.
#pragma once

#include "engine/scene/listed.h"
#include "engine/scene/scene_class.h"

class BoxCollider : public Listed<BoxCollider> {
public:
    // Without a size of its own it covers the widget on its object.
    Vec2 size{0}, centre{0};
    Vec2 low() const;
    Vec2 high() const;
};
