// Small parts of the table's scene: the windows that higher rooms put into it and the result of a match.
#pragma once

#include "engine/scene/share.h"
#include "engine/widgets/button.h"
#include "engine/widgets/label.h"
#include "engine/widgets/panel.h"
#include "engine/widgets/sprite.h"
#include "foundation/ui/ui_control.h"
#include "rules/battle_player.h"
#include "rules/tile.h"

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// Windows that higher rooms put into the table's scene: the report of a problem and the help with the rules.
class TableReportWindow : public UI_Control {
public:
    virtual void bug_data(const std::string &record, int ply_lv, MJ_TYPE mjtype) = 0;
};
class TableHelpWindow : public UI_Control {
public:
    virtual void setupInstruction_Mjtype(MJ_TYPE mjtype) = 0;
};

// Holds the report's window.
class UI_Manager_For_Playing : public Component {
public:
    static inline FoundInstance<UI_Manager_For_Playing> Share;
    Ref<TableReportWindow> UI_BUGReport_Panel;
    static TableReportWindow *reportWindow() { return Share ? Share->UI_BUGReport_Panel.get() : nullptr; }
};

// The placings of a match. Its button goes on to what comes next.
class UI_GameResult : public UI_Control {
public:
    std::array<Ref<Label>, 4> ply_name_label, ply_score_label;
    Ref<Sprite> player_background; // stands behind the player's own row
    Ref<Button> button;
    std::function<void()> next;

    void onCreate() override;
    Task Show() override;
    void InputHandle(KeyCode key, SceneObject *cursor = nullptr) override;
    void ButtonOnClick();
    void testing(); // names and scores of every length

private:
    bool clicked = false;
};
