#include "hand/answers.h"
#include "hand/question.h"
#include "rules/deck.h"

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

Json answerClaims(const Json &question) {
    SeatSetup setup(question, "hand");
    setup.checkSize();
    Player &seat = setup.player;
    seat.position = number(question, "seat", 0, 3);
    const int discarder = number(question, "discarder", 0, 3);
    if (discarder == seat.position)
        throw Error("a seat cannot claim its own discard");
    seat.updateWinningWaits();

    const Tile discard = setup.readTile(question, "discard");
    seat.sameRoundReset();
    seat.sameRoundFrom[discard.type()] = number(question, "kind_first_passed_from", -1, 3, -1);
    seat.watering = flag(question, "watering");
    seat.update_waiting_list(discard.value, discarder);
    return {{"claim_bits", seat.waiting_list[discard.type()]}, {"chi_ways", seat.canChiWay(discard.value)}};
}
