#include "rules/deck.h"

#include "foundation/core/alt_debug.h"
#include "foundation/core/string_extension.h"

#include <algorithm>
#include <array>
#include <utility>

using AltDebug::Debug;

namespace {

// The subtractive generator that decides every wall. Its arithmetic wraps in 32 bits, so it is done unsigned.
class WallGenerator {
public:
    explicit WallGenerator(std::int32_t seed) {
        const std::uint32_t size = seed == INT32_MIN ? kBig : static_cast<std::uint32_t>(seed < 0 ? -seed : seed);
        std::uint32_t next = 161803398u - size, step = 1;
        state_[55] = next;
        for (std::size_t i = 1; i < 55; ++i) {
            const std::size_t at = 21 * i % 55;
            state_[at] = step;
            step = wrapped(next - step);
            next = state_[at];
        }
        for (int round = 0; round < 4; ++round)
            for (std::size_t k = 1; k < 56; ++k)
                state_[k] = wrapped(state_[k] - state_[1 + (k + 30) % 55]);
    }

    int below(int bound) {
        first_ = first_ == 55 ? 1 : first_ + 1;
        second_ = second_ == 55 ? 1 : second_ + 1;
        std::uint32_t sample = state_[first_] - state_[second_];
        if (sample == kBig)
            --sample;
        state_[first_] = sample = wrapped(sample);
        return static_cast<int>(static_cast<double>(static_cast<std::int32_t>(sample)) * (1.0 / kBig) * bound);
    }

private:
    static constexpr std::uint32_t kBig = 2147483647;
    static std::uint32_t wrapped(std::uint32_t value) { return static_cast<std::int32_t>(value) < 0 ? value + kBig : value; }

    std::array<std::uint32_t, 56> state_{};
    std::size_t first_ = 0, second_ = 21;
};

struct WallSize {
    int tiles, hand, keptBack;
};
constexpr WallSize kSizes[] = {{136, 14, 0}, {144, 14, 0}, {144, 17, 0}, {136, 14, 14}, {136, 14, 14}, {144, 17, 16}};

} // namespace

Deck::Deck(Rule &rules, RulesContext *context) : rule_(&rules), context_(context) {
    setDeckType(MJ_TYPE::Korvane);
}

void Deck::setDeckType(MJ_TYPE type) {
    rule_->init(type);
    mj_type = type;
    if (const auto index = static_cast<std::size_t>(type); index < std::size(kSizes)) {
        MAX_numtile = kSizes[index].tiles;
        MAX_hand = kSizes[index].hand;
    }
    init();
}

void Deck::init() {
    const auto index = static_cast<std::size_t>(mj_type);
    tileRemain_ = MAX_numtile - (index < std::size(kSizes) ? kSizes[index].keptBack : 0);
    if (context_ && context_->REMOTE_AD_TEST())
        tileRemain_ = MAX_hand * 4;
    current = 0;
    last = MAX_numtile - 1;
    tiles.clear();
    deckSeed = 0;
}

void Deck::shuffle(int seed) {
    init();
    deckSeed = seed;
    std::vector<std::int32_t> pool(static_cast<std::size_t>(MAX_numtile));
    for (std::size_t i = 0; i < pool.size(); ++i)
        pool[i] = static_cast<std::int32_t>(i);
    WallGenerator generator(seed);
    while (!pool.empty()) {
        const auto drawn = pool.begin() + generator.below(static_cast<int>(pool.size()));
        tiles.push_back(*drawn);
        pool.erase(drawn);
    }
}

Tile Deck::getTile(bool fromBack) {
    int &at = fromBack ? last : current;
    if (at < 0 || at >= static_cast<int>(tiles.size()) || current > last) {
        Debug::LogError("there is no tile left to draw");
        return Tile();
    }
    const Tile tile(tiles[at]);
    at += fromBack ? -1 : 1;
    --tileRemain_;
    return tile;
}

std::string Deck::export_() const {
    std::string text;
    for (const std::int32_t tile : tiles)
        text += std::to_string(tile) + "#";
    return text;
}

void Deck::load(std::string_view text, std::string_view separator) {
    init();
    const auto pieces = StringExtension::split(text, separator);
    for (const std::string &piece : pieces)
        if (const int value = StringExtension::ToInt32(piece, INT32_MIN); value != INT32_MIN)
            tiles.push_back(value);
    Debug::Log("deck length = ", pieces.size());
}

void Deck::import(std::string_view deckstr) {
    load(deckstr, "#");
}

void Deck::importByte(std::string_view deckstr) {
    load(deckstr, ",");
}

std::vector<std::uint8_t> Deck::exportByte() const {
    return {tiles.begin(), tiles.end()};
}

void Deck::swap(int pos, int n) {
    const auto found = std::find(tiles.begin(), tiles.end(), n);
    if (found != tiles.end() && pos >= 0 && pos < static_cast<int>(tiles.size()))
        std::iter_swap(found, tiles.begin() + pos);
}

void Deck::print() const {
    if (!Debug::Enable)
        return;
    const int perLine = MAX_numtile / 8;
    Debug::Log("wallSize=", perLine);
    std::string line;
    for (std::size_t i = 0; i < tiles.size(); ++i) {
        line += Tile(tiles[i]).print();
        if ((i + 1) % static_cast<std::size_t>(perLine) == 0 || i + 1 == tiles.size())
            Debug::Log(std::exchange(line, {}));
    }
}
