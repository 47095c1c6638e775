#include "table/record/match_bounds.h"

#include "rules/patterns_tables.h"
#include "rules/rule.h"

#include <algorithm>
#include <numeric>

namespace {

// The most points that a win can bring: all three others pay, and one of them is a dealer who has stayed as long as possible.
struct WinBound {
    MJ_TYPE variant;
    std::int32_t perFan, perWin;
};
constexpr WinBound kWinBounds[] = {
    {MJ_TYPE::Korvane, 300, 0}, {MJ_TYPE::CANTON, 0, 384}, {MJ_TYPE::ZUNGJUNG, 3, 0}, {MJ_TYPE::TW16, 15, 15 * 4 + 105}};

std::size_t maxRounds(MJ_TYPE variant) {
    const Rule rule(variant);
    return 4 * static_cast<std::size_t>(1 + (rule.agariBeDealer ? rule.maxNumDealer : 0));
}

std::int64_t maxPoints(const MatchResultMessage &match) {
    const auto *bound = std::ranges::find(kWinBounds, static_cast<MJ_TYPE>(match.variant), &WinBound::variant);
    if (bound == std::end(kWinBounds))
        return kMaxPoints; // in these variants, debts grow with each win
    const std::int64_t fan = std::accumulate(match.fans.begin(), match.fans.end(), std::int64_t{0});
    return fan * bound->perFan + static_cast<std::int64_t>(match.fans.size()) * bound->perWin;
}

// Returns an upper limit for the fan of a hand: the sum of all patterns of the variant.
std::int32_t maxFan(MJ_TYPE variant) {
    const auto table = patternTable(variant);
    return std::accumulate(table.begin(), table.end(), 0, [](int sum, const PatternRow &row) { return sum + row.fan; });
}

} // namespace

bool isPatternId(MJ_TYPE variant, std::int32_t id) { return id > 0 && id <= std::ssize(patternTable(variant)); }

std::string findMatchResultError(const MatchResultMessage &match) {
    const auto variant = static_cast<MJ_TYPE>(match.variant);
    if (!std::ranges::count(kVariants, variant))
        return "unknown variant";
    if (std::min({match.tsumo, match.ron, match.lose, match.moveAdviceUsed, match.patternAdviceUsed}) < 0)
        return "a negative count";
    if (std::int64_t{match.tsumo} + match.ron != static_cast<std::int64_t>(match.fans.size()))
        return "the number of wins does not match the list of their fan";
    if (match.fans.size() > maxRounds(variant))
        return "more wins than rounds";
    if (std::ranges::any_of(match.fans, [=](std::int32_t fan) { return fan < 0 || fan > maxFan(variant); }))
        return "a win with an impossible number of fan";
    if (match.points < -kMaxPoints)
        return "too many points lost";
    return match.points > maxPoints(match) ? "more points than the wins can bring" : "";
}
