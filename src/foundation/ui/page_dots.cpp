#include "foundation/ui/page_dots.h"

#include "engine/widgets/grid.h"

SCENE_FIELDS(PageDots, dot)
SCENE_PROPERTY(PageDots, count, &PageDots::count, &PageDots::setCount)
SCENE_PROPERTY(PageDots, page, &PageDots::page, &PageDots::setPage)

void PageDots::onCreate() {
    dot->object().setActive(false);
    ready_ = true;
    show();
}

void PageDots::setCount(int count) {
    count_ = count;
    show();
}

void PageDots::setPage(int page) {
    page_ = page;
    show();
}

void PageDots::show() {
    if (!ready_)
        return;
    while (object().childCount() <= static_cast<std::size_t>(count_)) // the first one stays as the model
        SceneObject::createCopy(dot->object(), &object());
    for (std::size_t i = 1; i < object().childCount(); ++i) {
        SceneObject &copy = *object().child(i);
        copy.setActive(i <= static_cast<std::size_t>(count_));
        copy.component<Sprite>()->setSpriteName(static_cast<int>(i) - 1 == page_ ? "dot_on" : "dot");
    }
    component<Grid>()->repositionNow = true;
}
