#include "game_server/seasons.h"

#include "data/records/events.h"
#include "game_server/shown.h"

#include <algorithm>

namespace {

const Recurring *calendar(const Call &call, std::int32_t type) {
    const auto found = call.content.seasons.find(type);
    return found == call.content.seasons.end() ? nullptr : &found->second;
}

std::int32_t openAt(const Recurring &seasons, std::int32_t type, DateTime time) {
    const Recurring::Turn turn = seasons.turnAt(time);
    return turn.isRunning(time) ? seasonId(type, turn.number) : -1;
}

} // namespace

std::int32_t seasonType(std::int32_t variant) {
    const auto found = std::find(std::begin(kSeasonVariants), std::end(kSeasonVariants), static_cast<MJ_TYPE>(variant));
    return found == std::end(kSeasonVariants) ? 0 : kSeasonType + static_cast<std::int32_t>(found - std::begin(kSeasonVariants));
}

std::int32_t shownSeason(const Call &call, std::int32_t variant) {
    const std::int32_t type = seasonType(variant);
    const Recurring *seasons = calendar(call, type);
    if (!seasons)
        return -1;
    const Recurring::Turn turn = seasons->turnAt(call.now);
    const std::int32_t number = turn.start <= call.now ? turn.number : turn.number - 1;
    return number < 0 ? -1 : seasonId(type, number);
}

std::int32_t openSeason(Call &call, std::int32_t variant) {
    const std::int32_t type = seasonType(variant);
    const Recurring *seasons = calendar(call, type);
    if (!seasons)
        return -1;
    const std::int32_t open = openAt(*seasons, type, call.now);
    return open >= 0 ? open : openAt(*seasons, type, shownAt(call, APIRequestFunc::GetEventInfo));
}

std::string seasonRow(const Call &call, std::int32_t type, std::int32_t later) {
    const Recurring *seasons = calendar(call, type);
    if (!seasons)
        return {};
    const std::int32_t now = seasons->turnAt(call.now).number;
    const Recurring::Turn turn = seasons->turn(now + later);
    if (later > 0 && seasons->everyDays == 0)
        return {};
    db_evt_info told;
    told.ID = seasonId(type, turn.number);
    told.Type = type;
    told.StartDateTime = turn.start.ToString();
    told.EndDateTime = turn.end.ToString();
    told.Text = StringExtension::UTF8Encode(std::to_string(turn.start.month())); // a plain "12" would be read as hexadecimal
    told.Setting = "0";
    return told.ToNetString();
}
