#include "hand/answers.h"

#include "hand/question.h"
#include "rules/deck.h"

#include <algorithm>

namespace {

Json answerWall(const Json &question) {
    const int size = number(question, "size", 136, 144);
    if (size != 136 && size != 144)
        throw Error("a wall has 136 or 144 tiles");
    Rule rule;
    Deck deck(rule);
    deck.setDeckType(size == 136 ? MJ_TYPE::Korvane : MJ_TYPE::CANTON);
    deck.shuffle(number(question, "seed", INT32_MIN, INT32_MAX));
    return {{"wall", deck.tiles}};
}

Json answerShanten(const Json &question) {
    AskedSeat asked(question, "hand");
    asked.checkSize(number(question, "exposed_melds", 0, 5, 0), 1);
    return {{"shanten", asked.player.calcSyanten(-1)}};
}

Json answerClaims(const Json &question) {
    AskedSeat asked(question, "hand");
    asked.checkSize();
    Player &seat = asked.player;
    seat.position = number(question, "seat", 0, 3);
    const int discarder = number(question, "discarder", 0, 3);
    if (discarder == seat.position)
        throw Error("a seat cannot claim its own discard");
    seat.fixWaits();

    const Tile discard = asked.readTile(question, "discard");
    seat.sameRoundReset();
    seat.sameRoundFrom[discard.type()] = number(question, "kind_first_passed_from", -1, 3, -1);
    seat.watering = flag(question, "watering");
    seat.update_waiting_list(discard.value, discarder);
    return {{"claim_bits", seat.waiting_list[discard.type()]}, {"chi_ways", seat.canChiWay(discard.value)}};
}

Json answerWin(const Json &question) {
    static constexpr std::string_view kWays[] = {"self", "discard", "robkan"};
    const std::string by = text(question, "by");
    if (std::ranges::find(kWays, by) == std::end(kWays))
        throw Error("a win is by self, discard or robkan, not \"" + by + "\"");

    AskedSeat asked(question, "concealed");
    asked.checkSize();
    Player &seat = asked.player;
    seat.fixWaits();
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

struct Question {
    std::string_view ask;
    Json (*answer)(const Json &question);
};
constexpr Question kQuestions[] = {
    {"wall", answerWall},
    {"shanten", answerShanten},
    {"win", answerWin},
    {"claims", answerClaims},
};

Json answerParsed(const Json &question) {
    if (!question.is_object())
        throw Error("a question is one JSON object on a line");
    const std::string ask = text(question, "ask");
    const auto found = std::ranges::find(kQuestions, ask, &Question::ask);
    if (found == std::end(kQuestions))
        throw Error("unknown question \"" + ask + "\"");
    return found->answer(question);
}

} // namespace

std::string answer(std::string_view line) {
    Json answered;
    try {
        answered = answerParsed(Json::parse(line, nullptr, false));
    } catch (const Error &error) {
        answered = {{"error", error.what()}};
    }
    return answered.dump(-1, ' ', false, Json::error_handler_t::replace);
}
