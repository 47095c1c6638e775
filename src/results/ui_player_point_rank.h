// The menu's score pages: one's own scores of a season or a tournament (UI_PlayerPointRank…), and those of a row in a
// ranking (UI_OtherPlayerPointRank…). Whoever opens one says first what it shall show. The player's own record is asked
// for once, when there is none yet.
#pragma once

#include "results/score_sheet.h"

// Which scores: a season's, by game mode and rule variant, or a tournament's.
struct ScoreSource {
    GameMode gamemode = GameMode::Single;
    MJ_TYPE mjtype = MJ_TYPE::Korvane;
    int event_id = -1; // 0 and below: a season
    int maxcount = -1; // a tournament's games for each player; -1: any number

    bool isTournament() const { return event_id > 0; }
    bool isHere() const;
    void fetch(std::function<void()> then) const;
};

// What the four pages of a form share.
template <class Sheet>
class ScorePage : public Sheet {
public:
    ScoreSource source;

    void Init() override;
    Task Show() override;
    virtual void Refesh() = 0;
};

extern template class ScorePage<ScoreSheet>;
extern template class ScorePage<ScoreSheet_ZungJung>;

class UI_PlayerPointRank : public ScorePage<ScoreSheet> {
public:
    Ref<Label> title_label;
    void SetDataSource(GameMode gamemode, MJ_TYPE mjtype, int event_id, int maxcount) { source = {gamemode, mjtype, event_id, maxcount}; }
    void Refesh() override;
};

class UI_PlayerPointRank_ZungJung : public ScorePage<ScoreSheet_ZungJung> {
public:
    UI_PlayerPointRank_ZungJung() { source.mjtype = MJ_TYPE::ZUNGJUNG; }
    void SetDataSource(GameMode gamemode, MJ_TYPE mjtype, int event_id) { source = {gamemode, mjtype, event_id}; }
    void Refesh() override;
};

// The row belongs to the ranking that it was taken from.
class UI_OtherPlayerPointRank : public ScorePage<ScoreSheet> {
public:
    Ref<Label> title_label;
    std::shared_ptr<db_ply_score_rank> m_score;
    std::shared_ptr<db_ply_nametourment_rank> nametourment_score;

    void SetDataSource(GameMode gamemode, MJ_TYPE mjtype, int evt_id, int maxcount) { source = {gamemode, mjtype, evt_id, maxcount}; }
    void SetScore(std::shared_ptr<db_ply_score_rank> score) { m_score = std::move(score); }
    void SetNameTourment(std::shared_ptr<db_ply_nametourment_rank> score) { nametourment_score = std::move(score); }
    void Refesh() override;
};

class UI_OtherPlayerPointRank_ZungJung : public ScorePage<ScoreSheet_ZungJung> {
public:
    std::shared_ptr<db_ply_score_rank> m_score;
    std::shared_ptr<db_ply_nametourment_rank> nametourment_score;

    UI_OtherPlayerPointRank_ZungJung() { source.mjtype = MJ_TYPE::ZUNGJUNG; }
    void SetDataSource(GameMode gamemode, MJ_TYPE, int evt_id) { source = {gamemode, MJ_TYPE::ZUNGJUNG, evt_id}; }
    void SetScore(std::shared_ptr<db_ply_score_rank> score) { m_score = std::move(score); }
    void SetNameTourment(std::shared_ptr<db_ply_nametourment_rank> score) { nametourment_score = std::move(score); }
    void Refesh() override;
};
