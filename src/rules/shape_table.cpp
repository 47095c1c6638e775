#include "rules/shape_table.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <unordered_map>

namespace {

constexpr int kMostSets = 5;
constexpr std::uint8_t kNever = ShapeTable::kImpossible;

// What is known while the ranks of a suit are read from low to high: the missing tiles for each number of sets (m), a
// pair or none (p), and the runs that still want tiles: `next` want this rank and the one after, `last` only this one.
// Three equal runs are three triplets, so more than two of either never pay.
struct Progress {
    std::uint8_t missing[3][3][2][kMostSets + 1]; // next, last, pair, sets
    bool operator==(const Progress &other) const { return std::memcmp(this, &other, sizeof(*this)) == 0; }
};

struct ProgressHash {
    std::size_t operator()(const Progress &p) const {
        return std::hash<std::string_view>()({reinterpret_cast<const char *>(&p), sizeof(p)});
    }
};

Progress begin() {
    Progress start;
    std::memset(&start, kNever, sizeof(start));
    start.missing[0][0][0][0] = 0;
    return start;
}

// Reads one rank of which `held` copies are there. Honours make no runs.
Progress step(const Progress &from, int held, bool runs) {
    Progress to;
    std::memset(&to, kNever, sizeof(to));
    for (int next = 0; next < 3; ++next)
        for (int last = 0; last < 3; ++last)
            for (int begun = 0; begun < (runs ? 3 : 1); ++begun)
                for (int triplet = 0; triplet < 2; ++triplet)
                    for (int pair = 0; pair < 2; ++pair) {
                        const int wanted = next + last + begun + 3 * triplet + 2 * pair;
                        if (wanted > 4)
                            continue;
                        const int cost = std::max(0, wanted - held), sets = begun + triplet;
                        for (int had = 0; had + pair < 2; ++had)
                            for (int m = 0; m + sets <= kMostSets; ++m) {
                                const int sum = from.missing[next][last][had][m] + cost;
                                std::uint8_t &best = to.missing[begun][next][had + pair][m + sets];
                                best = static_cast<std::uint8_t>(std::min<int>(best, sum));
                            }
                    }
    return to;
}

// All progress that can come up, each once, with the way from one to the next: few thousand for millions of hands.
class Automaton {
public:
    explicit Automaton(bool runs) : runs_(runs) { idOf(begin()); }
    int next(int id, int held) {
        int &to = ways_[static_cast<std::size_t>(id)][static_cast<std::size_t>(held)];
        if (to < 0) {
            const int found = idOf(step(all_[static_cast<std::size_t>(id)], held, runs_));
            return ways_[static_cast<std::size_t>(id)][static_cast<std::size_t>(held)] = found;
        }
        return to;
    }
    const Progress &at(int id) const { return all_[static_cast<std::size_t>(id)]; }
    std::size_t size() const { return all_.size(); }

private:
    int idOf(const Progress &progress) {
        const auto [entry, isNew] = ids_.try_emplace(progress, static_cast<int>(all_.size()));
        if (isNew) {
            all_.push_back(progress);
            ways_.push_back({-1, -1, -1, -1, -1});
        }
        return entry->second;
    }
    bool runs_;
    std::vector<Progress> all_;
    std::vector<std::array<int, 5>> ways_;
    std::unordered_map<Progress, int, ProgressHash> ids_;
};

} // namespace

const ShapeTable &ShapeTable::get() {
    static const ShapeTable table;
    return table;
}

ShapeTable::ShapeTable() {
    std::unordered_map<std::string, std::uint16_t> rowIds;
    const auto fill = [&](std::vector<std::uint16_t> &rows, int ranks, bool runs) {
        Automaton automaton(runs);
        // Level by level: the states after each rank, for every way to hold the ranks so far.
        std::vector<int> states{0};
        for (int rank = 0; rank < ranks; ++rank) {
            std::vector<int> longer(states.size() * 5);
            for (std::size_t held = 0; held < 5; ++held)
                for (std::size_t i = 0; i < states.size(); ++i)
                    longer[held * states.size() + i] = automaton.next(states[i], static_cast<int>(held));
            states = std::move(longer);
        }
        std::vector<int> rowOf(automaton.size(), -1);
        rows.resize(states.size());
        for (std::size_t i = 0; i < states.size(); ++i) {
            int &row = rowOf[static_cast<std::size_t>(states[i])];
            if (row < 0) {
                std::uint8_t bytes[16];
                std::memset(bytes, kNever, sizeof(bytes));
                for (int pair = 0; pair < 2; ++pair)
                    std::memcpy(bytes + 8 * pair, automaton.at(states[i]).missing[0][0][pair], kMostSets + 1);
                const auto [entry, isNew] = rowIds.try_emplace(std::string(reinterpret_cast<char *>(bytes), 16), static_cast<std::uint16_t>(rows_.size()));
                if (isNew) {
                    ShapeRow made;
                    std::memcpy(&made, bytes, sizeof(made));
                    rows_.push_back(made);
                }
                row = entry->second;
            }
            rows[i] = static_cast<std::uint16_t>(row);
        }
    };
    fill(suitRows_, 9, true);
    fill(honourRows_, 7, false);
}
