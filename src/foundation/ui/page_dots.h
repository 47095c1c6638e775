// PageDots: shows a dot for each page and highlights that of the current page. Its object is a grid that contains one dot as the
// template for the others.
#pragma once

#include "engine/widgets/sprite.h"

class PageDots : public Component {
public:
    Ref<Sprite> dot; // the template; its sprite is "dot", or "dot_on" for the current page

    int count() const { return count_; }
    void setCount(int count);
    int page() const { return page_; }
    void setPage(int page);

    void onCreate() override;

private:
    void updateDots();
    int count_ = 0, page_ = 0;
    bool isCreated_ = false; // before that, a scene file sets count and page
};
