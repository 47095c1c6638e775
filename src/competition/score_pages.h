// ScorePages: the pages that open beside a ranking: the matches behind a player's total, or the members of a group.
#pragma once

#include "data/records/tournament_records.h"
#include "engine/scene/shared_instance.h"
#include "results/ui_player_point_rank.h"

// The four members of a tournament's group, their scores and the total.
class UI_GroupPointRank : public UI_Control {
public:
    std::array<Ref<Label>, 4> playername_labels, point_labels;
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
    Ref<Label> other_player_label, other_player_label_ZungJung; // whose scores they are
    Ref<UI_Control> UI_Fan_Rank_Recent_Top_Panel; // the hub's second window

    void openOwn(const ScoreSource &source);
    void openRow(std::shared_ptr<db_ply_score_rank> row, MJ_TYPE variant);
    void openRow(std::shared_ptr<db_ply_nametourment_rank> row, int maxcount);
    void openGroup(const std::shared_ptr<db_nametourment_grouprank> &group);

    void onCreate() override;
};
