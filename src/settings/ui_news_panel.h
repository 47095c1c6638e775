// UI_News_Panel: the menu's window for the news. It also shows the pages that came with the game and that other windows
// lead to: no browser could open those.
#pragma once

#include "settings/page_window.h"

class UI_News_Panel : public PageWindow {
public:
    void Init() override;
    Task Show() override;
    Task Hide() override;

private:
    static std::string newsPage();
    void openPage(const std::string &page);
    void BackButton_OnClick();

    std::string page_;     // none: the news
    Ref<UI_Control> from_; // where the way back leads
};
