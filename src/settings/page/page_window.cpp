#include "settings/page/page_window.h"

#include "engine/platform/device.h"
#include "foundation/core/project_path.h"
#include "foundation/core/string_extension.h"

SCENE_FIELDS(PageWindow, wvo, BackButton, WebBack_Button, WebForward_Button, BrowserButton, PageMessage)

void PageWindow::Init() {
    WebBack_Button->clicked = Callback(this, &PageWindow::WebBackButton_OnClick);
    WebForward_Button->clicked = Callback(this, &PageWindow::WebForwardButton_OnClick);
    BrowserButton->clicked = Callback(this, &PageWindow::openInBrowser);
    wvo->changed = Callback(this, &PageWindow::pageChanged);
    SetUpButtonLink(FocusRows({ToList(BackButton, WebBack_Button, WebForward_Button, BrowserButton)}));
    UI_Control::Init();
}

Task PageWindow::Hide() {
    wvo->clear();
    co_await UI_Control::Hide();
}

std::string PageWindow::addressOf(std::string page) {
    if (!page.starts_with("http")) {
        const bool isOurs = page.ends_with(".html") && !page.starts_with('/') && page.find("..") == std::string::npos;
        page = isOurs ? "file://" + ProjectPath::GetStreamingAssetsPath(page) : "";
    }
    return StringExtension::replaced(page, " ", "%20");
}

void PageWindow::load(const std::string &page) {
    wvo->clear();
    if (const std::string address = addressOf(page); !address.empty())
        wvo->open(address);
    pageChanged();
}

void PageWindow::pageChanged() {
    using State = PageView::State;
    const State state = wvo->state();
    PageMessage->object().setActive(state != State::Shown);
    PageMessage->setKey(state == State::Loading ? "Page.Loading" : "Page.Failed");
    WebBack_Button->setInteractable(wvo->canGoBack());
    WebForward_Button->setInteractable(wvo->canGoForward());
    BrowserButton->object().setActive(Device::mayOpen(wvo->address()));
}

void PageWindow::openInBrowser() {
    Device::current().openAddress(wvo->address());
}

// --- The remote: first the buttons, below them the page.

void PageWindow::InputHandle(KeyCode key, SceneObject *cursor) {
    if (!inPage_ && key != KeyCode::DownArrow)
        return UI_Control::InputHandle(key, cursor);
    const bool leaves = !wvo->InputHandle(key) && key == KeyCode::UpArrow;
    inPage_ = !leaves;
    RePositionMouse(cursor);
}

void PageWindow::InitMouse(SceneObject *cursor) {
    inPage_ = false;
    UI_Control::InitMouse(cursor);
}

void PageWindow::RePositionMouse(SceneObject *cursor) {
    if (inPage_ && cursor)
        cursor->setPosition(wvo->focusPlace());
    else
        UI_Control::RePositionMouse(cursor);
}
