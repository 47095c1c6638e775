// The specimen's small windows. The larger ones have files of their own.
#pragma once

#include "engine/widgets/toggle.h"
#include "foundation/ui/ui_drag_panel.h"

// The first window, in a scene of its own. Its button loads the scene with all other windows.
class UI_Door : public UI_Control {
public:
    Ref<Button> Enter;

    void Init() override;

private:
    void loadRoom();
};

// The home window: a carousel with a card for each window, more than fit on the screen.
class UI_Home : public UI_DragPanel {
public:
    void Init() override;
};

// Shows only the table, and deals new tiles.
class UI_TableView : public UI_Control {
public:
    Ref<Button> Deal;

    void Init() override;
    Task Show() override;
    Task BeforeClose(CloseState state) override;

private:
    void deal();
};

// A window that the player can only leave after ticking a box.
class UI_Promise : public UI_Control {
public:
    Ref<Toggle> Tick;

    void Init() override;
    Task Show() override;
    Task BeforeClose(CloseState state) override;
};

// Shows the widgets of a layout file. The arrow keys move between them according to their positions.
class UI_Widgets : public UI_Control {
public:
    Ref<SceneObject> Page;
    std::string layout = "widgets";

    void Init() override;
    Task Show() override;

private:
    FocusRows createFocusRows() const;
};
