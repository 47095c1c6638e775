// RecordText: a match record's text, taken apart and checked. Both sides of the table read it when a hand is resumed or
// replayed; it may come from another player's device, so a wall, players or a variant that make no sense refuse it whole.
#pragma once

#include "data/records/game_mode.h"
#include "rules/player.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct RecordText {
    struct Seat {
        std::string name;
        int point = 0;
        std::array<int, 4> pointTaiwan{}, timesTaiwan{}, multiRonRevenge{};
        void putInto(Player &player) const;
    };

    std::string fault; // why it is refused; empty when it is sound
    MJ_TYPE mjType = MJ_TYPE::Korvane;
    int numRound = 0, numDealer = 0, startDealer = 0;
    SingleGameModeType mode = SingleGameModeType::Free;
    float playerTimer = -1;
    std::array<Seat, 4> players;
    std::string wall; // the text of its order; empty: a new one is shuffled
    std::vector<std::string> log; // discards, claims and own-turn actions as they were sent
    std::optional<std::array<bool, 4>> willAgari;
    std::optional<std::array<int, 4>> stunThreshold;

    static RecordText read(const std::string &content);

    static bool isHand(int numRound, int numDealer, int startDealer);
    // Each tile of the variant once.
    static bool isWall(std::string_view values, std::string_view separator, MJ_TYPE variant);

    // A seat owes itself nothing: in its place of the ledger stands what it may claim back after a multiple win.
    static int revengeInLedger(const std::array<int, 4> &multiRonRevenge);

private:
    void readHeader(std::string_view text);
    void readPlayers(std::string_view text);
    void readLog(std::string_view text);
    void checkWall();
};
