#include "hand/answers.h"
#include "hand/question.h"
#include "rules/deck.h"

// Returns the wall that a seed creates. There are 144 tiles with flowers and 136 without, as in the two variants below.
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

// Returns how a seat can claim a discard: as bits (1 chi, 2 pon, 4 kan, 8 win), and in which positions of a run it can use the tile.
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
    // A seat that lets a discard pass usually cannot claim another copy of the same tile before its next turn. `sameRoundFrom` stores which
    // seat discarded the first copy, or -1 if there was none.
    seat.sameRoundFrom[discard.type()] = number(question, "kind_first_passed_from", -1, 3, -1);
    seat.watering = flag(question, "watering");         // whether the seat has passed up a win, and therefore cannot win yet
    seat.update_waiting_list(discard.value, discarder); // stores the claims in `waiting_list`
    return {{"claim_bits", seat.waiting_list[discard.type()]}, {"chi_ways", seat.canChiWay(discard.value)}};
}
