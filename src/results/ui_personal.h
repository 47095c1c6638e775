// UI_Personal: the player's statistics in one rule variant, with the places of the last eight matches as a line. From here
// the collection of patterns won so far opens over it, and one's own replays at the table.
#pragma once

#include "data/records/game_mode.h"
#include "engine/widgets/label.h"
#include "engine/widgets/popup_list.h"
#include "engine/widgets/sprite.h"
#include "foundation/ui/ui_control.h"
#include "rules/tile.h"

#include <array>

struct db_ply_record;

class UI_Personal : public UI_Control {
public:
    static constexpr int kMatches = 8, kFigures = 16;
    Ref<Button> UI_FanRecordButton, UI_ScoreRecordButton, UI_Player_FanRecord_Replay_Button;
    Ref<PopupList> Personal_MJTypePopUpList;
    Ref<Label> Personal_ID, Label_Average_Fan, Label_Highest_Fan, Label_Average_Score, Label_Highest_Score;
    std::array<Ref<Label>, kFigures> labels;
    Ref<SceneObject> line, point, ScoreTable; // one piece of the chart's line, one match, and what holds them
    MJ_TYPE mj_type = MJ_TYPE::Korvane; // shown
    GameMode gamemode = GameMode::Single;

    void Init() override;
    Task Show() override;
    Task BeforeClose(CloseState state) override;
    void Refesh();

private:
    void onPopUpListValueChange();
    void CreateTable(const std::string &last_8_Result);
    void UI_FanRecordButton_onClick();
    void UI_ScoreRecordButton_onClick();
    void UI_Player_FanRecord_ReplayButton_OnClick();
    Task watchReplays();

    std::vector<Ref<Sprite>> lines, points; // copies, one for each match
};
