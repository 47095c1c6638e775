// BoxCollider: the rectangle in which its object takes touches. The topmost one that is active and enabled under
// the pointer takes a touch; the parts that a panel clips away take none.
#pragma once

#include "engine/scene/listed.h"
#include "engine/scene/scene_class.h"
#include "engine/widgets/box.h"

class BoxCollider : public Listed<BoxCollider> {
public:
    // Without a size of its own it covers the widget on its object, or the window of the panel there.
    Vec2 size{0}, centre{0};
    // A press moves the selection here. Off for keys and lists that serve what is selected.
    bool selects = true;
    Box box() const;
    Box onCanvas() const;
    bool contains(Vec2 canvasPlace) const;

    double shownSince() const { return shownSince_; } // by GameTime::watchedNow
    // What stands in an object has changed so much that a press would mean something else: it counts as just opened.
    static void showsAnew(const SceneObject &object);
    // What stands in an object is on its way out: it takes no press until it shows anew.
    static void goes(const SceneObject &object);

    void onEnable() override;
    void onDisable() override;

private:
    static void setShownSince(const SceneObject &object, double time);
    double shownSince_ = 0;
};
