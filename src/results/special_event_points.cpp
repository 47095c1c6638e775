#include "results/special_event_points.h"

#include "foundation/core/string_extension.h"
#include "foundation/core/to_text.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

enum Field : std::size_t { GamesPlayed = 4, Points = 5, BestTotal = 6, FieldCount };

int at(const std::vector<std::string> &fields, std::size_t index, int missing) {
    return index < fields.size() && !fields[index].empty() ? StringExtension::ToInt32(fields[index], 0) : missing;
}

} // namespace

SpecialEventPoints specialEventPoints(const std::string &record, const std::string &setting, float points) {
    const std::vector<std::string> fields = StringExtension::split(record, ";"), limits = StringExtension::split(setting, ",");
    const int counted = at(limits, 1, 1);
    if (fields.size() < FieldCount || at(fields, GamesPlayed, 0) + 1 < counted)
        return {false, toText(points)};
    const std::vector<std::string> earlier = StringExtension::split(fields[Points], ",", SplitOptions::RemoveEmptyEntries);
    const auto taken = std::min<std::size_t>(earlier.size(), static_cast<std::size_t>(std::max(counted - 1, 0)));
    int total = static_cast<int>(std::nearbyint(points));
    for (std::size_t i = earlier.size() - taken; i < earlier.size(); ++i)
        total += at(earlier, i, 0);
    return {true, std::to_string(std::max(total, at(fields, BestTotal, -99999)))};
}
