// ShapeTable: for every way to hold tiles of one suit, how many tiles are missing to make so many sets of it, with and
// without a pair: one for two tiles that belong together, two for less. The distance of a whole hand is the cheapest way
// to share its sets among the suits. A way to hold a suit is looked into when it first comes up.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <unordered_map>
#include <vector>

// Missing tiles for 0 to 5 sets: bytes 0 to 5 without a pair, bytes 8 to 13 with one. The bytes between cost
// kImpossible.
using ShapeRow = std::uint8_t __attribute__((vector_size(16)));

class ShapeTable {
public:
    static constexpr std::uint8_t kImpossible = 60;
    static constexpr std::array<int, 9> kPowers{1, 5, 25, 125, 625, 3125, 15625, 78125, 390625};

    static ShapeTable &get();

    // `key` is the sum of copies times kPowers by rank.
    const ShapeRow &suit(int key) { return row(suitRows_[static_cast<std::size_t>(key)], key, true); }
    const ShapeRow &honours(int key) { return row(honourRows_[static_cast<std::size_t>(key)], key, false); }

    // The cheapest ways to share sets and pair between two groups of tiles.
    static ShapeRow join(ShapeRow a, ShapeRow b);
    // The missing tiles of exactly so many sets and one pair out of both groups.
    static int missing(ShapeRow a, ShapeRow b, int sets);

private:
    using RowId = std::atomic<std::uint16_t>; // 0 while nobody has asked for it
    ShapeTable();
    const ShapeRow &row(RowId &id, int key, bool runs) {
        const std::uint16_t known = id.load(std::memory_order_acquire);
        return known ? rows_[known] : learn(id, key, runs);
    }
    const ShapeRow &learn(RowId &id, int key, bool runs);

    std::vector<ShapeRow> rows_; // never grows beyond what was set aside, so that readers need no lock
    std::vector<RowId> suitRows_, honourRows_;
    std::unordered_map<std::uint64_t, std::uint16_t> ids_;
    std::mutex learning_;
};

// Both are on the hottest path of the whole program: a few instructions each.
namespace shape_rows {

using Lanes = std::uint64_t __attribute__((vector_size(16)));
constexpr std::uint64_t kAllNever = 0x3c3c3c3c3c3c3c3c; // eight times kImpossible

inline ShapeRow least(ShapeRow a, ShapeRow b) {
    return a < b ? a : b;
}
template <int Byte>
inline ShapeRow everywhere(ShapeRow row) {
    constexpr std::uint8_t b = Byte;
    return __builtin_shuffle(row, ShapeRow{b, b, b, b, b, b, b, b, b, b, b, b, b, b, b, b});
}
// Both halves moved up by so many sets.
template <int Sets>
inline ShapeRow moved(Lanes row) {
    if constexpr (Sets == 0)
        return reinterpret_cast<ShapeRow>(row);
    else
        return reinterpret_cast<ShapeRow>((row << 8 * Sets) | (kAllNever >> (64 - 8 * Sets)));
}

} // namespace shape_rows

inline ShapeRow ShapeTable::join(ShapeRow a, ShapeRow b) {
    using namespace shape_rows;
    const Lanes whole = reinterpret_cast<Lanes>(b), onlyPlain = {kAllNever, whole[0]};
    // The pair comes from b, from a, or from neither.
    const auto sum = [&]<int Sets>() {
        return least(moved<Sets>(whole) + everywhere<Sets>(a), moved<Sets>(onlyPlain) + everywhere<8 + Sets>(a));
    };
    return least(least(least(sum.operator()<0>(), sum.operator()<1>()), least(sum.operator()<2>(), sum.operator()<3>())),
                 least(sum.operator()<4>(), sum.operator()<5>()));
}

inline int ShapeTable::missing(ShapeRow a, ShapeRow b, int sets) {
    using namespace shape_rows;
    // b's bytes against a's: the pair on the other side, and the sets counted down from `sets`.
    constexpr ShapeRow kAgainst = {13, 12, 11, 10, 9, 8, 15, 15, 5, 4, 3, 2, 1, 0, 15, 15};
    const Lanes turned = reinterpret_cast<Lanes>(__builtin_shuffle(b, kAgainst));
    const int down = 8 * (5 - sets);
    const Lanes top = {kAllNever, kAllNever};
    const Lanes shifted = down ? (turned >> down) | (top << (64 - down)) : turned;
    Lanes best = reinterpret_cast<Lanes>(a + reinterpret_cast<ShapeRow>(shifted));
    for (const int step : {32, 16, 8})
        best = reinterpret_cast<Lanes>(least(reinterpret_cast<ShapeRow>(best), reinterpret_cast<ShapeRow>((best >> step) | (~Lanes{} << (64 - step)))));
    const int plain = static_cast<std::uint8_t>(best[0]), paired = static_cast<std::uint8_t>(best[1]);
    return plain < paired ? plain : paired;
}
