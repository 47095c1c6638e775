#include "rules/shape_table.h"

#include <algorithm>

namespace {

constexpr int kMostSets = 5;
constexpr int kPaired = 8; // where the half of a row with a pair begins

// Tries the groups of one suit from low to high ranks in the way of the plain search, which leaves out some that it
// takes for never better; computer players lean on exactly its answers.
class SuitSearch {
public:
    explicit SuitSearch(int key) {
        for (int k = 0; k < 9; ++k, key /= 5) {
            c_[k] = key % 5;
            fours_ |= unsigned{c_[k] == 4} << k;
        }
    }
    ShapeRow suit() {
        run(0, 0, 0, 0, false);
        return best_;
    }
    ShapeRow honours() {
        const auto held = [this](int copies) { return static_cast<int>(std::ranges::count(c_, copies)); };
        finish(held(3) + held(4), 0, held(2), held(1) > 0);
        return best_;
    }

private:
    void run(int k, int sets, int parts, int pairs, bool alone) {
        while (k < 9 && c_[k] == 0)
            ++k;
        if (k == 9)
            return finish(sets, parts, pairs, alone);
        const int b = c_[k + 1], c = c_[k + 2];
        const auto take = [&](int own, int second, int third, int next, int moreSets, int moreParts, int morePairs, bool single = false) {
            c_[k] -= own, c_[k + 1] -= second, c_[k + 2] -= third;
            run(next, sets + moreSets, parts + moreParts, pairs + morePairs, alone || (single && !(fours_ >> k & 1)));
            c_[k] += own, c_[k + 1] += second, c_[k + 2] += third;
        };
        const auto runOf = [&](int next) { take(1, 1, 1, next, 1, 0, 0); };
        // With so many tiles of this rank taken as one group, one more joins its neighbours.
        const auto neighbours = [&](int own, int s, int p, int nextAfterRun, bool withRun) {
            if (c && b && withRun)
                take(own + 1, 1, 1, nextAfterRun, s + 1, 0, p);
            if (c)
                take(own + 1, 0, 1, k + 1, s, 1, p);
            if (b)
                take(own + 1, 1, 0, k + 1, s, 1, p);
        };
        switch (c_[k]) {
        case 1:
            if (k <= 5 && b == 1 && c >= 1 && c_[k + 3] != 4)
                return runOf(k + 1);
            take(1, 0, 0, k + 1, 0, 0, 0, true);
            neighbours(0, 0, 0, k + 1, true);
            break;
        case 2:
            take(2, 0, 0, k + 1, 0, 0, 1);
            if (b && c)
                runOf(k);
            break;
        case 3:
            take(3, 0, 0, k + 1, 1, 0, 0);
            if (b && c)
                take(3, 1, 1, k + 1, 1, 0, 1);
            else
                neighbours(2, 0, 1, k + 1, false);
            if (b >= 2 && c >= 2)
                take(2, 2, 2, k, 2, 0, 0);
            break;
        case 4:
            neighbours(3, 1, 0, k + 1, true);
            take(4, 0, 0, k + 1, 1, 0, 0, true);
            neighbours(2, 0, 1, k, true);
            break;
        }
    }
    void finish(int sets, int parts, int pairs, bool alone) {
        for (int used = 0; used <= kMostSets; ++used) {
            const auto saved = [=](int groups) { return std::min(used, sets) + std::min(used, groups); };
            const int plain = saved(sets + parts + pairs), paired = pairs ? saved(sets + parts + pairs - 1) + 2 : plain + alone;
            best_[used] = std::max<std::uint8_t>(best_[used], plain);
            best_[kPaired + used] = std::max<std::uint8_t>(best_[kPaired + used], paired);
        }
    }
    std::array<int, 13> c_{};
    unsigned fours_ = 0;
    ShapeRow best_{};
};
} // namespace

ShapeTable &ShapeTable::get() {
    static ShapeTable table;
    return table;
}

ShapeTable::ShapeTable() : suitRows_(1 << kSuitBits), honourRows_(1 << kHonourBits) {
    rows_.reserve(1 << 16);
    rows_.emplace_back();
}

const ShapeRow &ShapeTable::learn(RowId &id, int key, bool runs) {
    SuitSearch search(key);
    const ShapeRow row = runs ? search.suit() : search.honours();
    std::uint64_t packed = 0; // none is above twelve
    for (int used = 0; used <= kMostSets; ++used)
        packed = packed << 10 | row[used] << 5 | row[kPaired + used];
    const std::lock_guard lock(learning_);
    const auto [entry, isNew] = ids_.try_emplace(packed, static_cast<std::uint16_t>(rows_.size()));
    if (isNew)
        rows_.push_back(row);
    id.store(entry->second, std::memory_order_release);
    return rows_[entry->second];
}
