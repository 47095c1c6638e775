#include "hand/answers.h"
#include "hand/question.h"

#include <algorithm>

// Returns the shanten number of a hand: how many useful tiles it needs to become ready, or -1 if it is complete.
Json answerShanten(const Json &question) {
    SeatSetup setup(question, "hand");
    setup.checkSize(number(question, "exposed_melds", 0, 5, 0), 1);
    return {{"shanten", setup.player.calcSyanten(/*hit=*/-1)}};
}

// Returns whether a hand wins with a tile that was drawn, discarded or added to another seat's kan ("robkan"), and what it scores.
Json answerWin(const Json &question) {
    static constexpr std::string_view kWinTypes[] = {"self", "discard", "robkan"};
    const std::string by = text(question, "by");
    if (std::ranges::find(kWinTypes, by) == std::end(kWinTypes))
        throw Error("a win is by self, discard or robkan, not \"" + by + "\"");

    SeatSetup setup(question, "concealed");
    setup.checkSize();
    Player &seat = setup.player;
    seat.updateWinningWaits();
    seat.hand.push_back(setup.readTile(question, "win"));

    // A complete hand is only accepted if its patterns are worth enough. `canWinWithoutCountFan` only says whether it is complete.
    const bool accepted = seat.canWin(/*test=*/false, by == "self", by == "robkan");
    if (!seat.canWinWithoutCountFan) // the answer is the same for all incomplete hands, so it does not list their waits
        return {{"waits", Json::array()}, {"accepted", false}, {"total", 0}, {"score", 0},
                {"patterns", Json::array()}, {"reading_totals", Json::array()}};

    // Some hands can be divided into sets in several ways, each with its own patterns.
    Json totals = Json::array(), patterns = Json::array();
    for (WinningHand &interpretation : seat.win_hand) {
        interpretation.num_winner = setup.numWinner;
        totals.push_back(interpretation.countFan());
    }
    seat.update_max_win_hand();
    const WinningHand &best = seat.max_win_hand;
    for (const Pattern &pattern : best.pattern)
        patterns.push_back({pattern.name, pattern.fan});
    return {{"waits", kindTexts(seat.winning_waits)},
            {"accepted", accepted},
            {"total", best.total_fan},
            {"score", seat.rule->fanToScore(best.total_fan)},
            {"patterns", patterns},
            {"reading_totals", totals}};
}
