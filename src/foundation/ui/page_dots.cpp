#include "foundation/ui/page_dots.h"

#include "engine/widgets/grid.h"

SCENE_FIELDS(PageDots, dot)
SCENE_PROPERTY(PageDots, count, &PageDots::count, &PageDots::setCount)
SCENE_PROPERTY(PageDots, page, &PageDots::page, &PageDots::setPage)

void PageDots::onCreate() {
    dot->object().setActive(false);
    isCreated_ = true;
    updateDots();
}

void PageDots::setCount(int count) {
    count_ = count;
    updateDots();
}

void PageDots::setPage(int page) {
    page_ = page;
    updateDots();
}

void PageDots::updateDots() {
    if (!isCreated_)
        return;
    while (object().childCount() <= static_cast<std::size_t>(count_)) // the first child is the template
        SceneObject::createCopy(dot->object(), &object());
    for (std::size_t i = 1; i < object().childCount(); ++i) {
        SceneObject &pageDot = *object().child(i);
        const int page = static_cast<int>(i) - 1;
        pageDot.setActive(page < count_);
        pageDot.component<Sprite>()->setSpriteName(page == page_ ? "dot_on" : "dot");
    }
    component<Grid>()->repositionNow = true;
}
