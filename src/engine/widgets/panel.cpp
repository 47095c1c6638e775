#include "engine/widgets/panel.h"

#include "engine/scene/scene_files.h"
#include "engine/widgets/widget.h"

SCENE_PROPERTY(Panel, clips, &Panel::clips, &Panel::setClips)
SCENE_PROPERTY(Panel, breaksOut, &Panel::breaksOut, &Panel::setBreaksOut)
SCENE_PROPERTY(Panel, view, &Panel::viewSize, &Panel::setViewSize)
SCENE_PROPERTY(Panel, viewCentre, &Panel::viewCentre, &Panel::setViewCentre)
SCENE_PROPERTY(Panel, clipOffset, &Panel::clipOffset, &Panel::setClipOffset)
SCENE_PROPERTY(Panel, alpha, &Panel::alpha, &Panel::setAlpha)
SCENE_PROPERTY(Panel, sortingLayer, &Panel::sortingLayer, &Panel::setSortingLayer)
SCENE_PROPERTY(Panel, order, &Panel::sortingOrder, &Panel::setSortingOrder)
SCENE_PROPERTY(Panel, panelDepth, &Panel::depth, &Panel::setDepth)
SCENE_ELEMENT("panel", "Panel")

void Panel::setViewSize(Vec2 size) {
    viewSize_ = size;
}

void Panel::setViewCentre(Vec2 centre) {
    viewCentre_ = centre;
}

void Panel::setClipOffset(Vec2 offset) {
    if (offset == clipOffset_)
        return;
    clipOffset_ = offset;
    clipMoved(*this);
}

void Panel::setSortingLayer(int layer) {
    sortingLayer_ = layer;
    Widget::markListChanged();
}

void Panel::setSortingOrder(int order) {
    sortingOrder_ = order;
    Widget::markListChanged();
}

void Panel::setDepth(int depth) {
    depth_ = depth;
    Widget::markListChanged();
}

void Panel::onEnable() {
    Widget::markListChanged();
}

void Panel::onDisable() {
    Widget::markListChanged();
}
