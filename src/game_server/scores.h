// The scores of a season, a tournament or a special event: each match's points become a score, the latest scores make a
// total, and the best total is what ranks the player.
#pragma once

#include "data/records/score_records.h"
#include "game_server/call.h"

// The window of the latest scores. The Zung Jung form counts in rounds of four.
class LatestScores {
public:
    LatestScores(bool isZungJung, std::string_view scores, std::int32_t matches);

    void enter(std::int32_t score);
    bool isFull() const { return matches >= slots(); }
    double total() const;
    std::string text() const; // as records carry it
    std::int32_t matches;

private:
    int slots() const { return window_.IsZungJung ? ScoreWindow::kSlots : ScoreWindow::kPlainSlots; }
    int fields() const { return window_.IsZungJung ? ScoreWindow::kAllSlots : ScoreWindow::kPlainSlots; }
    void push(std::int32_t score);

    ScoreWindow window_;
};

std::int32_t scoreOf(MJ_TYPE variant, std::int32_t points);
// `ranksEarly`: a total counts before the window is full, as in tournaments of few games.
void bookScore(Call &call, std::int32_t event, MJ_TYPE variant, std::int32_t score, bool ranksEarly);
// The player's place among those who have a total; -1 for none.
std::string placeIn(Call &call, std::int32_t event);
