#include "engine/widgets/box.h"

#include "engine/widgets/panel.h"
#include "engine/widgets/scroll_bar.h"
#include "engine/widgets/widget.h"

namespace {

// Matrices lead from an object's own places to those wanted. World places would not do: a window that grows out of
// nothing has none yet.
struct Extent {
    std::optional<Box> box;

    void add(const Mat4 &matrix, const Box &part) {
        for (const Vec2 corner : {part.low, part.high, Vec2(part.low.x, part.high.y), Vec2(part.high.x, part.low.y)}) {
            const Vec2 place = Vec2(matrix * Vec4(corner, 0, 1));
            box = box ? Box{glm::min(box->low, place), glm::max(box->high, place)} : Box{place, place};
        }
    }
    void addBelow(const SceneObject &object, const Mat4 &matrix) {
        for (const auto &child : object.children())
            if (child->activeSelf())
                addAll(*child, matrix * child->localMatrix());
    }
    void addAll(const SceneObject &object, const Mat4 &matrix) {
        if (object.component<ScrollBar>())
            return; // it lies beside the content
        if (const Panel *panel = object.component<Panel>(); panel && (panel->clips() || panel->breaksOut())) {
            if (!panel->breaksOut())
                add(matrix, {panel->clipLow(), panel->clipHigh()});
            return;
        }
        if (Widget *widget = object.component<Widget>(); widget && widget->enabled()) {
            widget->fitSize();
            add(matrix, {widget->low(), widget->high()});
        }
        addBelow(object, matrix);
    }
};

} // namespace

std::optional<Box> boxAround(const SceneObject &object, bool withItself) {
    Extent extent;
    withItself ? extent.addAll(object, Mat4(1)) : extent.addBelow(object, Mat4(1));
    return extent.box;
}
