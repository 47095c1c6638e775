#include "results/special_event_points.h"

#include "foundation/core/string_extension.h"
#include "foundation/core/to_text.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

enum Field : std::size_t { GamesPlayed = 4, Points = 5, BestTotal = 6, FieldCount };

int numberAt(const std::vector<std::string> &fields, std::size_t index, int defaultValue) {
    return index < fields.size() && !fields[index].empty() ? StringExtension::ToInt32(fields[index], 0) : defaultValue;
}

} // namespace

// In some special events, several consecutive matches make a total (matchesPerTotal), and the best total counts. Until the player
// has enough matches for one, the result is the points of this match alone.
SpecialEventPoints specialEventPoints(const std::string &record, const std::string &setting, float points) {
    const std::vector<std::string> fields = StringExtension::split(record, ";"), settings = StringExtension::split(setting, ",");
    const int matchesPerTotal = numberAt(settings, 1, 1); // the second setting, or 1 if it is missing
    if (fields.size() < FieldCount || numberAt(fields, GamesPlayed, 0) + 1 < matchesPerTotal)
        return {false, toText(points)};
    const std::vector<std::string> earlierPoints = StringExtension::split(fields[Points], ",", SplitOptions::RemoveEmptyEntries);
    const auto earlierCount = std::min<std::size_t>(earlierPoints.size(), static_cast<std::size_t>(std::max(matchesPerTotal - 1, 0)));
    int total = static_cast<int>(std::nearbyint(points));
    for (std::size_t i = earlierPoints.size() - earlierCount; i < earlierPoints.size(); ++i)
        total += numberAt(earlierPoints, i, 0);
    constexpr int kNoTotal = -99999;
    return {true, std::to_string(std::max(total, numberAt(fields, BestTotal, kNoTotal)))};
}
