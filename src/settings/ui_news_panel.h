// UI_News_Panel: the menu's window for the news. Other windows also use it to show pages among the game's files, which the
// device's browser could not open.
#pragma once

#include "settings/page_window.h"

class UI_News_Panel : public PageWindow {
public:
    void Init() override;
    Task Show() override;
    Task Hide() override;

private:
    void openPage(const std::string &page);
    void BackButton_OnClick();

    std::string page_; // empty for the news
    Ref<UI_Control> previousWindow_; // opened by the back button; null for the menu
};
