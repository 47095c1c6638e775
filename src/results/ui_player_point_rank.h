// The main menu's windows with the latest scores in a season or a tournament. UI_PlayerPointRank… shows the player's own scores,
// UI_OtherPlayerPointRank… those of a player in a ranking. Call SetDataSource before opening one of them.
#pragma once

#include "results/score_sheet.h"

// Says which scores a window shows.
struct ScoreSource {
    GameMode gamemode = GameMode::Single;
    MJ_TYPE mjtype = MJ_TYPE::Korvane;
    int event_id = -1; // the tournament; 0 or less for the current season
    int maxcount = -1; // the matches that each player can play in the tournament, -1 for any number

    bool isTournament() const { return event_id > 0; }
    bool isFetched() const; // whether PlayerData has the player's scores
    void fetch(std::function<void()> onSuccess) const;
};

// The base class of the four windows.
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
    void SetDataSource(GameMode gamemode, MJ_TYPE mjtype, int event_id = -1, int maxcount = -1) { source = {gamemode, mjtype, event_id, maxcount}; }
    void Refesh() override;
};

class UI_PlayerPointRank_ZungJung : public ScorePage<ScoreSheet_ZungJung> {
public:
    UI_PlayerPointRank_ZungJung() { source.mjtype = MJ_TYPE::ZUNGJUNG; }
    void SetDataSource(GameMode gamemode, MJ_TYPE mjtype, int event_id = -1) { source = {gamemode, mjtype, event_id}; }
    void Refesh() override;
};

// SetScore or SetNameTourment sets the scores, depending on whether the ranking is that of a season or a tournament.
class UI_OtherPlayerPointRank : public ScorePage<ScoreSheet> {
public:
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
