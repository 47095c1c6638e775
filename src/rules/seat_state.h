// SeatState: what one seat holds and has done in one hand. Plain values: a new hand replaces them whole.
#pragma once

#include "rules/tile.h"

#include <array>
#include <vector>

template <std::size_t N>
constexpr std::array<int, N> each(int value) {
    std::array<int, N> all{};
    all.fill(value);
    return all;
}

struct SeatState {
    std::vector<Tile> hand;
    std::vector<Tile> flower;
    std::vector<Tile> table; // its discards
    std::vector<Set> shown; // melds and concealed kans in order of declaration
    std::array<int, 34> sea_type_remain = each<34>(4); // copies of each kind that this seat has not seen

    // --- what has happened

    int discardCount = 0;
    ACTION action = ACTION::UNKNOWN, lastAction = ACTION::UNKNOWN;
    int actionExt = 0; // chi way (+ 8 keeps the red five), kind of a kan, index of the reach discard, flower win
    bool isWinner = false, isFlowerWin = false;
    bool reached = false, reaching = false, reachChoosing = false, double_reach = false;
    bool ibatsu = false; // within one go-round of its reach
    int kanNumber = 0, flowerNumber = 0; // replacement draws since its last discard
    bool kanOther = false; // its last kan was made on a discard
    bool actionPerformed = false; // claimed or declared since its last discard
    bool set_flower = false, set_grass = false; // flower bonuses, kept by the table
    bool initFlowerWinChecked = false;
    bool last_tile = false;
    bool first_discard = true; // its first go-round is not over
    bool someoneGotFlower = false, allFlowerOut = false;
    bool nagashi_mangan = false;
    int sea_tile_number = 0; // discards on the table
    int tileRemain = 144; // in the wall, as last told
    std::array<std::vector<Tile>, 2> dora_list, dora_list_show;

    // --- claims

    std::array<int, 34> waiting_list{}; // claim bits by kind: 1 chi, 2 pon, 4 kan, 8 win
    std::array<int, 34> sameRoundFrom = each<34>(-1); // who first discarded a kind that the seat let pass in this go-round
    bool watering = false; // let a win pass, may not win on a discard
    bool isCPU = true; // a computer player drives the seat
    bool aiAgariWater = false; // the same as `watering`, for computer players of any variant
    std::array<bool, 34> canSelfKan{};

    // --- who pays for others

    int bao = -1; // a position, plus what it fed; -1 nobody
    std::array<int, 4> bao_jap = each<4>(-1);

    // --- what it waits for

    std::array<std::vector<Tile>, 17> ready_hand; // by hand index: the waits that discarding it leaves
    std::vector<Tile> real_ready_hand; // the waits of a waiting hand, also rewritten by trials and advice
    std::vector<Tile> winning_waits; // those that a win is scored with
    bool robKan = false; // the last test was a robbed kan
    bool isThirteen = false; // a test of this hand found thirteen orphans
};
