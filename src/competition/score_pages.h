// ScorePages: opens the windows with the details of a ranking's entry: the scores of a player's latest matches, or the members of a
// tournament's group and their scores.
#pragma once

#include "data/records/tournament_records.h"
#include "engine/scene/shared_instance.h"
#include "engine/widgets/sprite.h"
#include "results/ui_player_point_rank.h"

// Shows the up to four members of a tournament's group, their scores and the group's total.
class UI_GroupPointRank : public UI_Control {
public:
    std::array<Ref<Label>, 4> playername_labels, point_labels;
    std::array<Ref<Sprite>, 4> portraits;
    Ref<Label> total_label, title_label;

    void Init() override;
    void SetNameTourment(const db_nametourment_grouprank &group);
};

class ScorePages : public Component {
public:
    static CachedInstance<ScorePages> Share;
    Ref<::UI_OtherPlayerPointRank> UI_OtherPlayerPointRank;
    Ref<::UI_OtherPlayerPointRank_ZungJung> UI_OtherPlayerPointRank_ZungJung;
    Ref<::UI_GroupPointRank> UI_GroupPointRank;
    Ref<Label> other_player_label, other_player_label_ZungJung; // the player's name above the scores
    Ref<UI_Control> UI_Fan_Rank_Recent_Top_Panel;               // a UI_Fan_Recent_Top, which belongs to the rankings

    void openPlayerScores(const ScoreSource &source); // of the signed-in player
    void openScores(std::shared_ptr<db_ply_score_rank> row, MJ_TYPE variant);
    void openScores(std::shared_ptr<db_ply_nametourment_rank> row, int maxcount);
    void openGroup(const std::shared_ptr<db_nametourment_grouprank> &group);

    void onCreate() override;
};
