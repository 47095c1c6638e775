#include "rules/deck.h"

#include "foundation/core/alt_debug.h"
#include "foundation/core/string_extension.h"

#include <algorithm>
#include <array>

using AltDebug::Debug;

namespace {

// The random number generator for the walls, a subtractive generator. A seed must always give the same wall. The generator
// relies on overflow in 32 bits, which only unsigned numbers allow.
class WallGenerator {
public:
    explicit WallGenerator(std::int32_t seed) {
        const std::uint32_t absoluteSeed = seed == INT32_MIN ? kModulus : static_cast<std::uint32_t>(seed < 0 ? -seed : seed);
        std::uint32_t next = 161803398u - absoluteSeed, step = 1;
        state_[55] = next;
        for (std::size_t i = 1; i < 55; ++i) {
            const std::size_t index = 21 * i % 55;
            state_[index] = step;
            step = makePositive(next - step);
            next = state_[index];
        }
        for (int round = 0; round < 4; ++round)
            for (std::size_t k = 1; k < 56; ++k)
                state_[k] = makePositive(state_[k] - state_[1 + (k + 30) % 55]);
    }

    // Returns a number from 0 to bound - 1.
    int nextBelow(int bound) {
        index1_ = index1_ == 55 ? 1 : index1_ + 1;
        index2_ = index2_ == 55 ? 1 : index2_ + 1;
        std::uint32_t sample = state_[index1_] - state_[index2_];
        if (sample == kModulus)
            --sample;
        state_[index1_] = sample = makePositive(sample);
        return static_cast<int>(static_cast<double>(static_cast<std::int32_t>(sample)) * (1.0 / kModulus) * bound);
    }

private:
    static constexpr std::uint32_t kModulus = 2147483647;
    static std::uint32_t makePositive(std::uint32_t value) { return static_cast<std::int32_t>(value) < 0 ? value + kModulus : value; }

    std::array<std::uint32_t, 56> state_{};
    std::size_t index1_ = 0, index2_ = 21;
};

struct WallSize {
    int tiles;
    int winningHand; // tiles of a winning hand
    int undrawn; // tiles that remain in the wall when the round ends
};
// By variant, in the order of MJ_TYPE.
constexpr WallSize kWallSizes[] = {{136, 14, 0}, {144, 14, 0}, {144, 17, 0}, {136, 14, 14}, {136, 14, 14}, {144, 17, 16}};

} // namespace

Deck::Deck(Rule &rules, RulesContext *context) : rule_(&rules), context_(context) {
    setDeckType(MJ_TYPE::Korvane);
}

void Deck::setDeckType(MJ_TYPE type) {
    rule_->init(type);
    mj_type = type;
    if (const auto index = static_cast<std::size_t>(type); index < std::size(kWallSizes)) {
        MAX_numtile = kWallSizes[index].tiles;
        MAX_hand = kWallSizes[index].winningHand;
    }
    init();
}

// Empties the wall and sets how many of its MAX_numtile tiles can be drawn before the round ends. In some variants, the last ones
// are never drawn.
void Deck::init() {
    const auto variant = static_cast<std::size_t>(mj_type);
    const int undrawnTiles = variant < std::size(kWallSizes) ? kWallSizes[variant].undrawn : 0;
    tileRemain_ = MAX_numtile - undrawnTiles;
    if (context_ && context_->REMOTE_AD_TEST())
        tileRemain_ = MAX_hand * 4; // hardly more than the four hands, so that testers quickly reach the ads between rounds
    current = 0;                    // index of the next tile at the front
    last = MAX_numtile - 1;         // and of the next one at the back
    tiles.clear();
    deckSeed = 0;
}

// Fills the wall with all tiles, which are numbered from 0, in random order. The same seed always gives the same wall.
void Deck::shuffle(int seed) {
    init();
    deckSeed = seed;
    std::vector<std::int32_t> pool(static_cast<std::size_t>(MAX_numtile));
    for (std::size_t i = 0; i < pool.size(); ++i)
        pool[i] = static_cast<std::int32_t>(i);
    WallGenerator generator(seed);
    while (!pool.empty()) {
        const auto drawn = pool.begin() + generator.nextBelow(static_cast<int>(pool.size()));
        tiles.push_back(*drawn);
        pool.erase(drawn);
    }
}

// Draws the next tile. Seats draw from the front of the wall (index `current`), but take replacements for flowers and kans from
// its back (index `last`). If no tile is left, returns an invalid tile.
Tile Deck::getTile(bool fromBack) {
    int &index = fromBack ? last : current;
    if (index < 0 || index >= static_cast<int>(tiles.size()) || current > last) {
        Debug::LogError("there is no tile left to draw");
        return Tile();
    }
    const Tile tile(tiles[index]);
    index += fromBack ? -1 : 1;
    --tileRemain_;
    return tile;
}

std::string Deck::export_() const {
    std::string text;
    for (const std::int32_t tile : tiles)
        text += std::to_string(tile) + "#";
    return text;
}

void Deck::parse(std::string_view text, std::string_view separator) {
    init();
    const auto pieces = StringExtension::split(text, separator);
    for (const std::string &piece : pieces)
        if (const int value = StringExtension::ToInt32(piece, INT32_MIN); value != INT32_MIN)
            tiles.push_back(value);
    Debug::Log("deck length = ", pieces.size());
}

void Deck::import(std::string_view deckstr) {
    parse(deckstr, "#");
}

void Deck::importByte(std::string_view deckstr) {
    parse(deckstr, ",");
}

std::vector<std::uint8_t> Deck::exportByte() const {
    return {tiles.begin(), tiles.end()};
}

void Deck::swap(int pos, int n) {
    const auto found = std::find(tiles.begin(), tiles.end(), n);
    if (found != tiles.end() && pos >= 0 && pos < static_cast<int>(tiles.size()))
        std::iter_swap(found, tiles.begin() + pos);
}

// Writes the tiles of the wall into the log, in eight lines.
void Deck::print() const {
    if (!Debug::Enable)
        return;
    const int tilesPerLine = MAX_numtile / 8;
    Debug::Log("wallSize=", tilesPerLine);
    std::string line;
    for (std::size_t i = 0; i < tiles.size(); ++i) {
        line += Tile(tiles[i]).print();
        const bool isLineFull = (i + 1) % static_cast<std::size_t>(tilesPerLine) == 0, isLastTile = i + 1 == tiles.size();
        if (isLineFull || isLastTile) {
            Debug::Log(line);
            line.clear();
        }
    }
}
