// StoredRound: the round in a match record, parsed from its text and checked. The table server and the table client use it to
// resume or replay the round. The record may come from another player's device, so a record with invalid contents is rejected
// as a whole.
#pragma once

#include "data/records/game_mode.h"
#include "rules/player.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct StoredRound {
    struct Seat {
        std::string name;
        int point = 0;
        std::array<int, 4> pointTaiwan{}, timesTaiwan{}, multiRonRevenge{};
        void applyTo(Player &player) const;
    };

    std::string error; // why the record is rejected, or empty
    MJ_TYPE mjType = MJ_TYPE::Korvane;
    int numRound = 0, numDealer = 0, startDealer = 0;
    SingleGameModeType mode = SingleGameModeType::Free;
    float playerTimer = -1; // seconds in the human's time bank; -1 if unknown
    std::array<Seat, 4> players;
    std::string wall;             // the tile values in their order; empty if the round was not dealt yet
    std::vector<std::string> log; // the messages of the round: discards, claims and actions on the own turn
    std::optional<std::array<bool, 4>> willAgari;
    std::optional<std::array<int, 4>> stunThreshold;

    // Reads the text that BattleDataInfo::ToString has written.
    static StoredRound parse(const std::string &content);

    static bool isValidRound(int numRound, int numDealer, int startDealer);
    // Returns whether the wall contains each tile of the variant exactly once.
    static bool isValidWall(std::string_view values, std::string_view separator, MJ_TYPE variant);

    // Packs multiRonRevenge into one number. The text has no field for it, so the number takes the place of what the seat owes
    // itself, which is always 0.
    static int packRevenge(const std::array<int, 4> &multiRonRevenge);

private:
    void parseHeader(std::string_view text);
    void parsePlayers(std::string_view text);
    void parseLog(std::string_view text);
    void checkWall();
};
