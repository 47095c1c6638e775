// SeatState: everything about a seat that applies to a single round. A new round replaces all of it.
#pragma once

#include "rules/tile.h"

#include <array>
#include <vector>

template <std::size_t N>
constexpr std::array<int, N> filledArray(int value) {
    std::array<int, N> result{};
    result.fill(value);
    return result;
}

struct SeatState {
    std::vector<Tile> hand;
    std::vector<Tile> flower;
    std::vector<Tile> table; // the discards of this seat
    std::vector<Set> shown; // melds on the table, including concealed kans, in the order in which they were made
    std::array<int, 34> sea_type_remain = filledArray<34>(4); // for each kind, the number of tiles that this seat has not seen yet

    // --- what has happened

    int discardCount = 0;
    ACTION action = ACTION::UNKNOWN, lastAction = ACTION::UNKNOWN;
    // Details of `action`: the way of a chi, the kind of a kan, the hand index of the reach discard, or 1 for a win with flowers.
    int actionExt = 0;
    bool isWinner = false, isFlowerWin = false;
    bool reached = false, reaching = false, reachChoosing = false, double_reach = false;
    bool ibatsu = false; // no go-around has passed since the reach
    int kanNumber = 0, flowerNumber = 0; // replacement tiles drawn since the last discard
    bool kanOther = false; // the last kan was made with a discard of another seat
    bool actionPerformed = false; // made a meld since the last discard
    bool set_flower = false, set_grass = false; // TAIWAN: which flower bonuses the table has already paid
    bool initFlowerWinChecked = false; // a win with the dealt flowers is not offered any more: it was declined, or the seat has drawn
    bool last_tile = false; // the wall is empty
    bool first_discard = true; // has not discarded yet, and nobody has made a claim
    bool someoneGotFlower = false, allFlowerOut = false;
    bool nagashi_mangan = false;
    int sea_tile_number = 0; // discards of all seats
    int tileRemain = 144; // tiles in the wall when the seat was last informed
    std::array<std::vector<Tile>, 2> dora_list, dora_list_show; // always empty: no variant has bonus tiles

    // --- claims

    std::array<int, 34> waiting_list{}; // for each kind, the claims that the seat can make on a discard: kChiBit, kPonBit …
    // For each kind, the position of the seat that first discarded it since this seat's last turn, or -1. The discard of that
    // turn counts, too. In most variants, a seat that did not claim a tile cannot claim another one of the same kind before its
    // next turn.
    std::array<int, 34> sameRoundFrom = filledArray<34>(-1);
    // The seat could have won, but did not. In the Taiwanese variants, it then cannot win, not even by self-draw, until it has
    // discarded a tile from a hand that was not complete.
    bool watering = false;
    bool isCPU = true; // a computer player decides for the seat
    bool aiAgariWater = false; // the same as `watering` for computer players, in all variants
    std::array<bool, 34> canSelfKan{}; // the kinds of which the seat can declare a kan on its own turn

    // --- liability: whoever discarded the tile for a dangerous meld pays for all if the seat wins

    // The position of the liable seat, plus kKanLiability or kThirdDragonLiability, or -1. After a win on a discard, the
    // position of the seat that discarded the tile.
    int bao = -1;
    std::array<int, 4> bao_jap = filledArray<4>(-1);

    // --- waits: the kinds of tiles that would complete the hand

    std::array<std::vector<Tile>, 17> ready_hand; // for each tile of the hand, the waits after discarding it
    std::vector<Tile> real_ready_hand; // the current waits; computer players and suggestions also try out discards here
    std::vector<Tile> winning_waits; // the waits before the winning tile came, for the patterns that depend on them
    bool robKan = false; // the last win test that found a complete hand was about robbing a kan
    bool isThirteen = false; // the hand was thirteen orphans in one of the win tests of this round
};
