// UI_Personal: shows the player's statistics in one rule variant, and a chart of the places in the last eight matches. Its buttons
// open the collection of winning patterns and the player's replays.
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
    static constexpr int kMatches = 8, kValueCount = 16;
    Ref<Button> UI_FanRecordButton, UI_ScoreRecordButton, UI_Player_FanRecord_Replay_Button;
    Ref<PopupList> Personal_MJTypePopUpList;
    Ref<Sprite> Portrait;
    Ref<Label> PlayerName, Personal_ID, Label_Average_Fan, Label_Highest_Fan, Label_Average_Score, Label_Highest_Score;
    std::array<Ref<Label>, kValueCount> labels;
    Ref<SceneObject> Chart, NoMatches;        // the chart, and what is shown before the first match
    Ref<SceneObject> line, point, ScoreTable; // the templates for a line and a point of the chart, and their parent
    MJ_TYPE mj_type = MJ_TYPE::Korvane;       // the selected variant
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
    Task openReplayScene();

    std::vector<Ref<Sprite>> lines, points; // copies of the templates, one for each match
};
