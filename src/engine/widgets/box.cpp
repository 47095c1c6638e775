#include "engine/widgets/box.h"

#include "engine/widgets/panel.h"
#include "engine/widgets/scroll_bar.h"
#include "engine/widgets/widget.h"

namespace {

struct Extent {
    Mat4 from;
    std::optional<Box> box = {};

    void add(const SceneObject &object, const Box &part) {
        const Mat4 local = from * object.worldMatrix();
        for (const Vec2 corner : {part.low, part.high, Vec2(part.low.x, part.high.y), Vec2(part.high.x, part.low.y)}) {
            const Vec2 place = Vec2(local * Vec4(corner, 0, 1));
            box = box ? Box{glm::min(box->low, place), glm::max(box->high, place)} : Box{place, place};
        }
    }
    void addBelow(const SceneObject &object) {
        for (const auto &child : object.children())
            if (child->activeSelf())
                addAll(*child);
    }
    void addAll(const SceneObject &object) {
        if (object.component<ScrollBar>())
            return; // it lies beside the content
        if (const Panel *panel = object.component<Panel>(); panel && (panel->clips() || panel->breaksOut())) {
            if (!panel->breaksOut())
                add(object, {panel->clipLow(), panel->clipHigh()});
            return;
        }
        if (Widget *widget = object.component<Widget>(); widget && widget->enabled()) {
            widget->fitSize();
            add(object, {widget->low(), widget->high()});
        }
        addBelow(object);
    }
};

} // namespace

std::optional<Box> boxAround(const SceneObject &object, bool withItself) {
    Extent extent{glm::inverse(object.worldMatrix())};
    withItself ? extent.addAll(object) : extent.addBelow(object);
    return extent.box;
}
