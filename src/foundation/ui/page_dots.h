// PageDots: a dot for each page, the present one lit. It stands on a grid with one dot, which is copied for the others.
#pragma once

#include "engine/widgets/sprite.h"

class PageDots : public Component {
public:
    Ref<Sprite> dot; // shows "dot", and "dot_on" for the present page

    int count() const { return count_; }
    void setCount(int count);
    int page() const { return page_; }
    void setPage(int page);

    void onCreate() override;

private:
    void show();
    int count_ = 0, page_ = 0;
    bool ready_ = false;
};
