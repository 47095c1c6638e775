// PageWindow: a window around a web page: it steps through the pages that were read, and opens the one in sight in the
// device's browser. The news and the announcement are such windows.
#pragma once

#include "engine/widgets/button.h"
#include "engine/widgets/label.h"
#include "foundation/ui/ui_control.h"
#include "page/page_view.h"

class PageWindow : public UI_Control {
public:
    Ref<PageView> wvo;
    Ref<Button> WebBack_Button, WebForward_Button, BrowserButton;
    Ref<Label> PageMessage; // while there is no page to see

    // http, https, or the name of a page that came with the game, such as "server/pages/news_en-US.html": that one is shown
    // in the player's language.
    void load(const std::string &page);
    // The address that such a text stands for; empty when it leads out of the game's files.
    static std::string addressOf(std::string page);

    void linkBelow(FocusRows::Row row); // what stands below the page

    void Init() override;
    Task Hide() override;
    bool HasNextLayer() const override { return true; }
    bool HasPreLayer() const override { return inPage_ || UI_Control::HasPreLayer(); }
    void InputHandle(KeyCode key, SceneObject *cursor = nullptr) override;
    void InitMouse(SceneObject *cursor) override;
    void RePositionMouse(SceneObject *cursor) override;

private:
    void pageChanged();
    void WebBackButton_OnClick() { wvo->goBack(); }
    void WebForwardButton_OnClick() { wvo->goForward(); }
    void openInBrowser();

    bool inPage_ = false; // the page has the remote's focus
};
