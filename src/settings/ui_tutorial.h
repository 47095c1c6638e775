// UI_Tutorial: how mahjong is played, as pictures to page through.
#pragma once

#include "engine/widgets/sprite.h"
#include "foundation/ui/page_dots.h"
#include "foundation/ui/ui_control.h"

class UI_Tutorial : public UI_Control {
public:
    static constexpr int kPictures = 6;
    Ref<Button> NextButton, PreviousButton, TableButton; // TableButton: the tutorial at the table
    Ref<TextureWidget> showsprite;
    Ref<PageDots> dots;

    void Init() override;
    Task Show() override;

private:
    void changesprite();
    void turn(int by);
    int tutoialnumber = 0;
};
