// Panel: a group of widgets that is drawn together, over or under other panels, and may clip what it holds. A
// scroll view moves the panel's object one way and its clip offset the other: the window stays, the content moves.
#pragma once

#include "engine/scene/event_list.h"
#include "engine/scene/scene_class.h"

class Panel : public Component {
public:
    bool clips() const { return clips_; }
    void setClips(bool clips) { clips_ = clips; }
    // Lists that open over everything are not cut by the panels around them.
    bool breaksOut() const { return breaksOut_; }
    void setBreaksOut(bool breaksOut) { breaksOut_ = breaksOut; }
    // The window's size and its middle, from the object's place, while the clip offset is 0.
    Vec2 viewSize() const { return viewSize_; }
    void setViewSize(Vec2 size);
    Vec2 viewCentre() const { return viewCentre_; }
    void setViewCentre(Vec2 centre);
    Vec2 clipOffset() const { return clipOffset_; }
    void setClipOffset(Vec2 offset);
    // The window's corners from the object's place.
    Vec2 clipLow() const { return viewCentre_ + clipOffset_ - viewSize_ / 2.0f; }
    Vec2 clipHigh() const { return viewCentre_ + clipOffset_ + viewSize_ / 2.0f; }
    // Runs on every change of the clip offset.
    Event<Panel &> clipMoved;

    float alpha() const { return alpha_; }
    void setAlpha(float alpha) { alpha_ = alpha; }

    // Panels are drawn by layer, then order, then depth, then place in the tree. A panel within another one starts
    // from that one's: with all at 0 it is drawn right after it.
    int sortingLayer() const { return sortingLayer_; }
    int sortingOrder() const { return sortingOrder_; }
    int depth() const { return depth_; }
    void setSortingLayer(int layer);
    void setSortingOrder(int order);
    void setDepth(int depth);

    void onEnable() override;
    void onDisable() override;

private:
    Vec2 viewSize_{1920, 1080}, viewCentre_{0}, clipOffset_{0};
    float alpha_ = 1;
    int sortingLayer_ = 0, sortingOrder_ = 0, depth_ = 0;
    bool clips_ = false, breaksOut_ = false;
};
