#include "rules/winning_hand.h"

#include "rules/patterns_tables.h"

#include <algorithm>

void count_fan_korvane(WinningHand &hand);
void count_fan_canton(WinningHand &hand);
void count_fan_taiwan(WinningHand &hand);
void count_fan_zungjung(WinningHand &hand);
void count_fan_taiwan16(WinningHand &hand);

namespace {

// Adds the scoring patterns of the hand to it, by the rules of its variant.
void countPatterns(WinningHand &hand) {
    switch (hand.mj_type) {
    case MJ_TYPE::Korvane: return count_fan_korvane(hand);
    case MJ_TYPE::CANTON: return count_fan_canton(hand);
    case MJ_TYPE::TAIWAN: return count_fan_taiwan(hand);
    case MJ_TYPE::ZUNGJUNG: return count_fan_zungjung(hand);
    case MJ_TYPE::TW16: return count_fan_taiwan16(hand);
    default: return; // the others, such as JAPAN, have no patterns
    }
}

} // namespace

void WinningHand::add_set(int x, const Set &s) {
    set[x] = s;
    ++win_num_set;
}

// Returns the sum of what the patterns are worth. Only Zung Jung has a limit.
int totalFan(MJ_TYPE type, std::span<const Pattern> patterns) {
    constexpr int kZungJungLimit = 320; // for the sum of several patterns; one that is worth more counts alone
    int total = 0, largestFan = 0;
    for (const Pattern &pattern : patterns) {
        total += pattern.fan;
        largestFan = std::max(largestFan, pattern.fan);
    }
    return type == MJ_TYPE::ZUNGJUNG && total >= kZungJungLimit ? std::max(largestFan, kZungJungLimit) : total;
}

int WinningHand::countFan() {
    pattern.clear();
    total_fu = 0;
    countPatterns(*this);
    total_fan = totalFan(mj_type, pattern);
    std::sort(pattern.begin(), pattern.end(),
              mj_type == MJ_TYPE::JAPAN ? Pattern::patternComparerJAP : Pattern::patternComparer);
    return total_fan;
}

void WinningHand::add(std::string_view st, int fan) {
    const int id = patternId(mj_type, st);
    add(id, id > 0 ? fan : 0);
}

// Adds a scoring pattern to the hand. Its id is its row in the variant's pattern table, counted from 1, or 0 if it is unknown. A
// `fan` of -1 stands for the value in that table. If the hand already has the pattern, both values are added up.
void WinningHand::add(int id, int fan) {
    Pattern added{{}, fan, id};
    if (id > 0) {
        const PatternRow &row = patternTable(mj_type)[id - 1];
        added.name = row.name;
        if (fan == -1)
            added.fan = row.fan;
    }
    const auto existing = std::ranges::find(pattern, id, &Pattern::id);
    if (existing != pattern.end()) {
        added.fan += existing->fan;
        pattern.erase(existing);
    }
    pattern.push_back(added);
}

void WinningHand::remove(int id) {
    const auto found = std::find_if(pattern.begin(), pattern.end(), [id](const Pattern &p) { return p.id == id; });
    if (found != pattern.end())
        pattern.erase(found);
}

void WinningHand::remove(std::string_view st) {
    const auto found = std::find_if(pattern.begin(), pattern.end(), [st](const Pattern &p) { return p.name == st; });
    if (found != pattern.end())
        pattern.erase(found);
}

bool WinningHand::check(int id) const {
    return std::any_of(pattern.begin(), pattern.end(), [id](const Pattern &p) { return p.id == id; });
}

bool WinningHand::check(std::string_view st) const {
    return std::any_of(pattern.begin(), pattern.end(), [st](const Pattern &p) { return p.name == st; });
}
