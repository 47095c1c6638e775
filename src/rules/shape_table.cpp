#include "rules/shape_table.h"

#include <algorithm>

namespace {

constexpr int kMaxSets = 5;
constexpr int kWithPair = 8; // offset of the bytes that include a pair

// Calculates the row for the tiles of one suit by trying the ways to divide them into groups, from low to high ranks. The
// search skips some divisions that are assumed to be inferior. It must not become more thorough: the computer players'
// decisions depend on exactly these results.
class SuitSearch {
public:
    // The digits of `key` to the base 5 are the number of copies of each rank.
    explicit SuitSearch(int key) {
        for (int rank = 0; rank < 9; ++rank, key /= 5)
            copies_[rank] = key % 5;
        allCopies_ = copies_;
    }
    ShapeRow suit() {
        search(0, {});
        return row_;
    }
    ShapeRow honours() { // they form no runs, so nothing has to be searched
        const auto countKinds = [this](int copies) { return static_cast<int>(std::ranges::count(copies_, copies)); };
        updateRow({.sets = countKinds(3) + countKinds(4), .pairs = countKinds(2), .hasSingle = countKinds(1) > 0});
        return row_;
    }

private:
    struct Groups {
        int sets = 0, partialSets = 0, pairs = 0; // a partial set lacks one tile of a run
        bool hasSingle = false; // a single tile that can become the pair
    };

    // Divides the tiles from `rank` on; `found` are the groups of the lower ranks.
    void search(int rank, Groups found) {
        while (rank < 9 && copies_[rank] == 0)
            ++rank;
        if (rank == 9)
            return updateRow(found);
        const int second = copies_[rank + 1], third = copies_[rank + 2];
        // Takes tiles of this rank and the next two, which form the groups `taken`, and divides the rest from `nextRank` on.
        const auto take = [&](std::array<int, 3> tiles, int nextRank, Groups taken) {
            for (int i = 0; i < 3; ++i)
                copies_[rank + i] -= tiles[i];
            search(nextRank, {found.sets + taken.sets, found.partialSets + taken.partialSets, found.pairs + taken.pairs,
                              found.hasSingle || taken.hasSingle});
            for (int i = 0; i < 3; ++i)
                copies_[rank + i] += tiles[i];
        };
        // Takes `tiles` copies of this rank. One of them forms a partial set with a tile of the next two ranks. The others, if
        // any, form the set or pair in `taken`.
        const auto takeWithPartialSet = [&](int tiles, Groups taken) {
            ++taken.partialSets;
            if (third)
                take({tiles, 0, 1}, rank + 1, taken);
            if (second)
                take({tiles, 1, 0}, rank + 1, taken);
        };
        const bool canBeRun = second && third;
        switch (copies_[rank]) {
        case 1:
            if (rank <= 5 && second == 1 && third >= 1 && copies_[rank + 3] != 4)
                return take({1, 1, 1}, rank + 1, {.sets = 1});
            // If the hand holds all four copies of a tile, none is left to make a pair with this one.
            take({1, 0, 0}, rank + 1, {.hasSingle = allCopies_[rank] < 4});
            if (canBeRun)
                take({1, 1, 1}, rank + 1, {.sets = 1});
            takeWithPartialSet(1, {});
            break;
        case 2:
            take({2, 0, 0}, rank + 1, {.pairs = 1});
            if (canBeRun)
                take({1, 1, 1}, rank, {.sets = 1});
            break;
        case 3:
            take({3, 0, 0}, rank + 1, {.sets = 1});
            if (canBeRun)
                take({3, 1, 1}, rank + 1, {.sets = 1, .pairs = 1});
            else
                takeWithPartialSet(3, {.pairs = 1});
            if (second >= 2 && third >= 2)
                take({2, 2, 2}, rank, {.sets = 2});
            break;
        case 4:
            if (canBeRun)
                take({4, 1, 1}, rank + 1, {.sets = 2});
            takeWithPartialSet(4, {.sets = 1});
            take({4, 0, 0}, rank + 1, {.sets = 1});
            if (canBeRun)
                take({3, 1, 1}, rank, {.sets = 1, .pairs = 1});
            takeWithPartialSet(3, {.pairs = 1});
            break;
        }
    }

    // Enters a way to divide the tiles into the row, which contains the best progress for each number of sets, with and without
    // the pair. A complete set or the pair counts 2, a set that lacks one tile 1.
    void updateRow(Groups found) {
        for (int sets = 0; sets <= kMaxSets; ++sets) {
            // A pair can also be a set that lacks one tile.
            const auto progress = [&](int groups) { return std::min(sets, found.sets) + std::min(sets, groups); };
            const int groups = found.sets + found.partialSets + found.pairs;
            const int withoutPair = progress(groups);
            const int withPair = found.pairs ? progress(groups - 1) + 2 : withoutPair + found.hasSingle;
            row_[sets] = std::max<std::uint8_t>(row_[sets], withoutPair);
            row_[kWithPair + sets] = std::max<std::uint8_t>(row_[kWithPair + sets], withPair);
        }
    }

    // By rank, counted from 0. The additional elements stay 0, so that the search may look beyond the highest rank.
    std::array<int, 13> copies_{}, allCopies_{};
    ShapeRow row_{};
};

} // namespace

ShapeTable &ShapeTable::get() {
    static ShapeTable table;
    return table;
}

ShapeTable::ShapeTable() : suitRows_(1 << kSuitBits), honourRows_(1 << kHonourBits) {
    rows_.reserve(1 << 16);
    rows_.emplace_back(); // index 0 means that a row has not been calculated
}

// Calculates a row when it is first needed, and stores its index in `id`. The row tells how close some tiles are to 0 to 5 sets,
// with and without a pair. `key` describes the tiles: those of one suit, or the honours, which form no runs. Many keys have equal
// rows, which are only stored once.
const ShapeRow &ShapeTable::calculateRow(RowId &id, int key, bool hasRuns) {
    SuitSearch search(key);
    const ShapeRow row = hasRuns ? search.suit() : search.honours();
    std::uint64_t content = 0; // the numbers of the row, which are at most 12, in five bits each
    for (int sets = 0; sets <= kMaxSets; ++sets)
        content = content << 10 | row[sets] << 5 | row[kWithPair + sets];
    const std::lock_guard lock(calculating_);
    const auto [entry, isNew] = idOfContent_.try_emplace(content, static_cast<std::uint16_t>(rows_.size()));
    if (isNew)
        rows_.push_back(row);
    id.store(entry->second, std::memory_order_release);
    return rows_[entry->second];
}
