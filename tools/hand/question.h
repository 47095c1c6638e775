// Reads the fields of a question and the tiles in them. Whatever makes no sense throws an Error whose text
// becomes the answer.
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

int number(const Json &question, const char *field, int low, int high);
int number(const Json &question, const char *field, int low, int high, int otherwise);
bool flag(const Json &question, const char *field); // false when it is not there
std::string text(const Json &question, const char *field);
std::string text(const Json &question, const char *field, const char *otherwise);

MJ_TYPE variant(const Json &question);

// "123m55z" and the like. Each kind's copies are dealt out in the order in which they are written.
class TileReader {
public:
    std::vector<Tile> read(std::string_view written);
    // All tiles of one kind or run: "pon:555z", "chi:789s", "kan:1111m", "akan:2222p".
    Set readMeld(const std::string &written);

private:
    Tile take(int kind);
    std::array<int, 42> taken_{};
};

std::string kindText(int kind);
Json kindTexts(const std::vector<Tile> &tiles);

// A seat as a question describes it: variant, melds, flowers, `context`, and the concealed tiles of one field.
// It has seen its own tiles only.
class AskedSeat {
public:
    AskedSeat(const Json &question, const char *concealed);
    AskedSeat(const AskedSeat &) = delete;

    // The next copy of the one tile that a field names, seen by the seat.
    Tile readTile(const Json &question, const char *field);
    // Refuses a hand that has not as many tiles as between turns, or up to `more` above that.
    void checkSize() const { checkSize(static_cast<int>(player.shown.size()), 0); }
    void checkSize(int melds, int more) const;

private:
    const Rule rule_;
    TileReader reader_;

public:
    Player player;
    int numWinner = 1;
};
