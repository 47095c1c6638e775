// UI_OtherPlayerPointRank2: an older version of the page with another player's season scores.
#pragma once

#include "results/ui_player_point_rank.h"

class UI_OtherPlayerPointRank2 : public ScorePage<ScoreSheet> {
public:
    std::shared_ptr<db_ply_score_rank> m_score;

    UI_OtherPlayerPointRank2() { source.mjtype = MJ_TYPE::CANTON; }
    void SetDataSource(GameMode gamemode, MJ_TYPE mjtype) { source = {gamemode, mjtype}; }
    void SetScore(std::shared_ptr<db_ply_score_rank> score) { m_score = std::move(score); }
    void Refesh() override;
};
