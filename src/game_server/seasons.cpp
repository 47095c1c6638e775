#include "game_server/seasons.h"

#include "data/records/events.h"
#include "game_server/numbers.h"
#include "game_server/shown.h"

#include <algorithm>

namespace {

const Recurring *calendar(const Call &call, std::int32_t type) {
    const auto found = call.content.seasons.find(type);
    return found == call.content.seasons.end() ? nullptr : &found->second;
}

} // namespace

std::int32_t seasonType(MJ_TYPE variant) {
    const auto found = std::find(std::begin(kSeasonVariants), std::end(kSeasonVariants), variant);
    return found == std::end(kSeasonVariants) ? 0 : kSeasonType + static_cast<std::int32_t>(found - std::begin(kSeasonVariants));
}

std::int32_t shownSeason(Call &call, MJ_TYPE variant) {
    const Recurring *seasons = calendar(call, seasonType(variant));
    return seasons ? eventShown(call, *seasons).id : -1;
}

std::int32_t openSeason(Call &call, MJ_TYPE variant) {
    const Recurring *seasons = calendar(call, seasonType(variant));
    if (!seasons)
        return -1;
    const std::int32_t open = eventNow(call, *seasons);
    return open >= 0 ? open : eventThen(call, *seasons, shownAt(call, APIRequestFunc::GetEventInfo));
}

std::string seasonRow(Call &call, std::int32_t type, std::int32_t later) {
    const Recurring *seasons = calendar(call, type);
    if (!seasons)
        return {};
    const std::int32_t now = seasons->turnAt(call.now).number;
    const Recurring::Turn turn = seasons->turn(now + later);
    if (later > 0 && seasons->everyDays == 0)
        return {};
    db_evt_info told;
    told.ID = eventNumber(call, *seasons, turn);
    told.Type = type;
    told.StartDateTime = turn.start.ToString();
    told.EndDateTime = turn.end.ToString();
    told.Text = StringExtension::UTF8Encode(std::to_string(turn.start.month())); // a plain "12" would be read as hexadecimal
    told.Setting = "0";
    return told.ToNetString();
}
