#include "hand/answers.h"
#include "hand/question.h"

#include <algorithm>

Json answerShanten(const Json &question) {
    AskedSeat asked(question, "hand");
    asked.checkSize(number(question, "exposed_melds", 0, 5, 0), 1);
    return {{"shanten", asked.player.calcSyanten(-1)}};
}

Json answerWin(const Json &question) {
    static constexpr std::string_view kWays[] = {"self", "discard", "robkan"};
    const std::string by = text(question, "by");
    if (std::ranges::find(kWays, by) == std::end(kWays))
        throw Error("a win is by self, discard or robkan, not \"" + by + "\"");

    AskedSeat asked(question, "concealed");
    asked.checkSize();
    Player &seat = asked.player;
    seat.updateWinningWaits();
    seat.hand.push_back(asked.readTile(question, "win"));

    const bool accepted = seat.canWin(false, by == "self", by == "robkan");
    if (!seat.canWinWithoutCountFan)
        return {{"waits", Json::array()}, {"accepted", false}, {"total", 0}, {"score", 0},
                {"patterns", Json::array()}, {"reading_totals", Json::array()}};

    Json totals = Json::array(), patterns = Json::array();
    for (WinningHand &reading : seat.win_hand) {
        reading.num_winner = asked.numWinner;
        totals.push_back(reading.countFan());
    }
    seat.update_max_win_hand();
    const WinningHand &paid = seat.max_win_hand;
    for (const Pattern &pattern : paid.pattern)
        patterns.push_back({pattern.name, pattern.fan});
    return {{"waits", kindTexts(seat.winning_waits)},
            {"accepted", accepted},
            {"total", paid.total_fan},
            {"score", seat.rule->fanToScore(paid.total_fan)},
            {"patterns", patterns},
            {"reading_totals", totals}};
}
