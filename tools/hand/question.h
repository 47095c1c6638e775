// Functions to read the fields of a question. They throw an Error if a field is missing or invalid. Its text becomes the answer.
#pragma once

#include "rules/player.h"

#include <nlohmann/json.hpp>

#include <stdexcept>
#include <string>
#include <string_view>

using Json = nlohmann::ordered_json;

struct Error : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Those with a fallback return it if the field is missing.
int number(const Json &question, const char *field, int min, int max);
int number(const Json &question, const char *field, int min, int max, int fallback);
bool flag(const Json &question, const char *field); // false if the field is missing
std::string text(const Json &question, const char *field);
std::string text(const Json &question, const char *field, const char *fallback);

MJ_TYPE variant(const Json &question);

// Converts texts such as "123m55z" to tiles. It counts the copies of each tile, so one reader has to read all tiles of a question.
class TileReader {
public:
    std::vector<Tile> read(std::string_view text);
    Set readMeld(const std::string &text);

private:
    Tile nextCopy(int kind);
    std::array<int, 42> usedCopies_{}; // by kind
};

// Returns a kind of tile as text, such as "5m".
std::string kindText(int kind);
Json kindTexts(const std::vector<Tile> &tiles);

// SeatSetup: a seat as the question describes it, with variant, melds, flowers and other fields of the player in "context". The seat
// has only seen its own tiles.
class SeatSetup {
public:
    // `handField` names the field with the concealed tiles.
    SeatSetup(const Json &question, const char *handField);
    SeatSetup(const SeatSetup &) = delete;

    // Reads a field with a single tile, which the seat then has seen.
    Tile readTile(const Json &question, const char *field);
    void checkSize(int extraTiles = 0) const { checkSize(static_cast<int>(player.shown.size()), extraTiles); }
    void checkSize(int melds, int extraTiles) const;

private:
    const Rule rule_;
    TileReader reader_;

public:
    Player player;
    int numWinner = 1;
};
