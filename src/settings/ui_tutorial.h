// UI_Tutorial: a window that explains mahjong in a series of pictures.
#pragma once

#include "engine/widgets/sprite.h"
#include "foundation/ui/page_dots.h"
#include "foundation/ui/ui_control.h"

class UI_Tutorial : public UI_Control {
public:
    static constexpr int kPictures = 6;
    Ref<Button> NextButton, PreviousButton, TableButton; // TableButton starts the tutorial at the table
    Ref<TextureWidget> showsprite;
    Ref<PageDots> dots;

    void Init() override;
    Task Show() override;

private:
    void changesprite();
    void turnPages(int count);
    int tutoialnumber = 0; // index of the current picture
};
