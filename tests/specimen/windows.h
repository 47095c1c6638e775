// The small windows of the specimen. Those with more to them have files of their own.
#pragma once

#include "engine/widgets/toggle.h"
#include "foundation/ui/ui_drag_panel.h"

// The door: one button that leads into the room.
class UI_Door : public UI_Control {
public:
    Ref<Button> Enter;

    void Init() override;

private:
    void enter();
};

// The room's home: a card for each window, more than fit at once.
class UI_Home : public UI_DragPanel {
public:
    void Init() override;
};

// The table alone, and new tiles on it.
class UI_TableView : public UI_Control {
public:
    Ref<Button> Deal;

    void Init() override;
    Task Show() override;
    Task BeforeClose(CloseState state) override;

private:
    void deal();
};

// A window that stays until it has been given a promise.
class UI_Promise : public UI_Control {
public:
    Ref<Toggle> Tick;

    void Init() override;
    Task Show() override;
    Task BeforeClose(CloseState state) override;
};

// A layout in a window, to look at every kind of widget and every piece of the kit. The remote finds them by their places.
class UI_Widgets : public UI_Control {
public:
    Ref<SceneObject> Page;
    std::string layout = "widgets";

    void Init() override;
    Task Show() override;

private:
    FocusRows rowsByPlace() const;
};
