#include "settings/ui_news_panel.h"

#include "frontend/ui_main_menu.h"
#include "services/open_web_url.h"

SCENE_CLASS(UI_News_Panel)

void UI_News_Panel::Init() {
    BackButton->clicked = Callback(this, &UI_News_Panel::BackButton_OnClick);
    Open_Web_URL::openInNewsWindow = BasicCallback<const std::string &>(this, &UI_News_Panel::openPage);
    PageWindow::Init();
}

void UI_News_Panel::openPage(const std::string &page) {
    UI_MainMenu &menu = *UI_MainMenu::Share;
    page_ = page;
    previousWindow_ = page.empty() || menu.CurrentWindow() == this ? nullptr : menu.CurrentWindow();
    menu.SwitchWindow(*this);
}

Task UI_News_Panel::Show() {
    load(page_.empty() ? newsPage() : page_);
    co_await PageWindow::Show();
}

Task UI_News_Panel::Hide() {
    page_.clear();
    co_await PageWindow::Hide();
}

void UI_News_Panel::BackButton_OnClick() {
    if (previousWindow_)
        UI_MainMenu::Share->SwitchWindow(*previousWindow_);
    else
        leave();
}
