#include "data/records/events.h"

#include "data/records/data_context.h"
#include "data/records/server_texts.h"
#include "foundation/core/string_extension.h"

LINE_FORM(db_evt_info, ID, Type, StartDateTime, EndDateTime, Text, Setting)
LINE_FORM(db_specialevent_detail, ID, Type, MjType, Setting, StartDateTime, EndDateTime)

// Returns the type of event that announces the seasons of a rule variant. In GameEventType, seasons are called "NormalMatch".
GameEventType seasonEventType(MJ_TYPE variant) {
    switch (variant) {
    case MJ_TYPE::Korvane: return GameEventType::NormalMatch_krv;
    case MJ_TYPE::CANTON: return GameEventType::NormalMatch_canton;
    case MJ_TYPE::TAIWAN: return GameEventType::NormalMatch_tw;
    case MJ_TYPE::ZUNGJUNG: return GameEventType::NormalMatch_zungjung;
    case MJ_TYPE::TW16: return GameEventType::NormalMatch_tw16;
    default: return GameEventType::None;
    }
}

// Returns when the current season of a rule variant began, or the earliest possible time if there is none.
DateTime currentSeasonStart(MJ_TYPE variant) {
    const auto seasons = db_evt_info::GetActiveList(static_cast<std::int32_t>(seasonEventType(variant)));
    const auto season = findRecord(seasons, [now = DateTimeWithZoneHK::Now()](const db_evt_info &event) {
        return event.GetStartDateTime() <= now && now < event.GetEndDateTime();
    });
    return season ? season->GetStartDateTime() : DateTime();
}

bool db_evt_info::SetFromNetString(std::string_view line) {
    if (!TimedEvent::SetFromNetString(line))
        return false;
    TextFinal = GetTextFinal();
    return true;
}

std::vector<std::string> db_evt_info::GetTextParam() const {
    return parseTemplateParameters(Text, S2);
}

// Returns the event's text as players read it. If there is a template for the type of event, Text only contains its parameters.
std::string db_evt_info::GetTextFinal() const {
    const auto eventTemplate = Type >= 0 ? evt_info_text::Get(DataContext::current().language(), Type) : nullptr;
    if (!eventTemplate)
        return UTF8Converter::UTF8ToString(Text);
    const std::string templateText = UTF8Converter::UTF8ToString(eventTemplate->Text);
    return Text.empty() ? templateText : fillTemplate(templateText, GetTextParam());
}
