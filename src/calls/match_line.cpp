#include "calls/match_line.h"

#include "foundation/core/list_extension.h"
#include "foundation/core/string_extension.h"

#include <span>

namespace {

// The numbers of the first two groups, in their order.
using LineNumber = std::int32_t MatchLine::*;
constexpr LineNumber kMatch[] = {&MatchLine::mode, &MatchLine::type, &MatchLine::variant, &MatchLine::event};
constexpr LineNumber kResult[] = {&MatchLine::place, &MatchLine::points, &MatchLine::tsumo, &MatchLine::ron,
                                  &MatchLine::lose, &MatchLine::hints, &MatchLine::otherHints};

bool hasType(const MatchLine &line) {
    constexpr std::int32_t kSingle = 0, kOnline = 1;
    return line.mode == kSingle || line.mode == kOnline;
}

std::string group(const MatchLine &line, std::span<const LineNumber> numbers) {
    std::string text;
    for (const LineNumber number : numbers) {
        text += number == numbers.front() ? "" : ",";
        if (number != &MatchLine::type || hasType(line))
            text += std::to_string(line.*number);
    }
    return text;
}

std::vector<std::int32_t> numbersOf(const std::string &group) {
    return group.empty() ? std::vector<std::int32_t>() : StringExtension::ToIntList(group, {","}, -1, SplitOptions::None);
}

bool take(MatchLine &line, std::span<const LineNumber> numbers, const std::string &group) {
    const std::vector<std::int32_t> values = numbersOf(group);
    for (std::size_t i = 0; i < numbers.size() && values.size() == numbers.size(); ++i)
        line.*numbers[i] = values[i];
    return values.size() == numbers.size();
}

} // namespace

std::string MatchLine::text() const {
    return group(*this, kMatch) + ";" + group(*this, kResult) + ";" + ListExtension::ToCSV(fans, ",") + ";" +
           ListExtension::ToCSV(patterns, ",");
}

std::optional<MatchLine> MatchLine::read(std::string_view text) {
    MatchLine line;
    const std::vector<std::string> groups = StringExtension::split(text, ";");
    if (groups.size() != 4 || !take(line, kMatch, groups[0]) || !take(line, kResult, groups[1]))
        return std::nullopt;
    line.fans = numbersOf(groups[2]);
    line.patterns = numbersOf(groups[3]);
    return line;
}
