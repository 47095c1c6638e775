#include "game_server/content.h"

#include "base/files.h"
#include "base/log.h"
#include "data/records/events.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/string_extension.h"

#include <algorithm>

namespace {

// The columns of such a sheet bear the names of the record's fields.
std::string lineOf(const LineForm &form, const Sheet::Line &row) {
    std::string line;
    for (const LineField &field : form.fields())
        (line += &field == form.fields().data() ? "" : ";") += row.text(field.name);
    return line;
}

// Every value of a configuration line has its own name there; one that is missing keeps its default.
template <class Record>
void readValues(Record &record, const BuildSettings &settings) {
    for (const LineField &field : Record::lineForm().fields())
        if (settings.has(field.name))
            field.read(settings.text(field.name), field, &record);
}

std::int32_t variantOf(const Sheet::Line &row) {
    const auto variant = variantNamed(row.text("variant"));
    if (!variant)
        Log::warning(row.place() + " names no variant of the game");
    return static_cast<std::int32_t>(variant.value_or(MJ_TYPE::Korvane));
}

Recurring recurring(const Sheet::Line &row) {
    Recurring when;
    const auto start = DateTime::read(row.text("start")), end = DateTime::read(row.text("end"));
    if (!start || !end || *end <= *start)
        Log::warning(row.place() + ": it needs a start and an end behind it");
    when.start = start.value_or(DateTime());
    when.end = end.value_or(DateTime());
    when.everyDays = row.text("every") == "month" ? -1 : row.number("every");
    return when;
}

DateTime monthLater(DateTime time, std::int32_t months) {
    const std::int32_t month = time.year() * 12 + time.month() - 1 + months;
    return DateTime(month / 12, month % 12 + 1, time.day(), time.hour(), time.minute(), time.second());
}

Texts encoded(Texts texts) {
    for (std::string &text : texts)
        text = StringExtension::UTF8Encode(text);
    return texts;
}

// Titles and contents stand in rows of their own, one above the other.
template <class Take>
void eachTitled(const Sheet &sheet, Take take) {
    Texts titles;
    for (const Sheet::Line &row : sheet) {
        const Texts texts = encoded(row.languages());
        if (row.text("part") == "title") {
            titles = texts;
            continue;
        }
        Texts both;
        for (std::size_t i = 0; i < both.size(); ++i)
            both[i] = titles[i] + ";" + texts[i];
        take(row, both);
    }
}

} // namespace

Recurring::Turn Recurring::turn(std::int32_t number) const {
    if (everyDays < 0)
        return {number, monthLater(start, number), monthLater(end, number)};
    const auto later = std::chrono::days(std::int64_t{everyDays} * number);
    return {number, start + later, end + later};
}

Recurring::Turn Recurring::turnAt(DateTime now) const {
    if (everyDays == 0 || now < end)
        return turn(0);
    const std::int64_t passed = everyDays > 0 ? (now - start) / std::chrono::days(everyDays)
                                              : (now.year() - start.year()) * 12 + now.month() - start.month();
    const auto number = static_cast<std::int32_t>(std::max<std::int64_t>(0, passed - 1));
    for (std::int32_t next = number;; ++next)
        if (const Turn found = turn(next); now < found.end)
            return found;
}

Content::Content(const std::string &folder) {
    readConfiguration(folder + "configuration.txt");
    readMissions(folder);
    readEvents(folder);
    readShop(folder);
    readMails(folder);
    readKings(folder + "king_patterns.tsv");
}

void Content::readConfiguration(const std::string &path) {
    const BuildSettings settings = BuildSettings::fromFile(path);
    readValues(server, settings);
    readValues(switches, settings);
    readValues(game, settings);
    pageEnglish = settings.text("page.english");
    pageChinese = settings.text("page.chinese");
    country = settings.text("country");
}

void Content::addText(APIRequestFunc kind, std::string key, const Texts &own) {
    texts.push_back({static_cast<std::int32_t>(kind), std::move(key), own});
}

void Content::readMissions(const std::string &folder) {
    for (const Sheet::Line &row : Sheet(folder + "missions.tsv"))
        if (const auto mission = db_shr_mission::Parse(lineOf(db_shr_mission::lineForm(), row))) {
            missions[mission->MissionID] = *mission;
            if (mission->MissionType == static_cast<std::int32_t>(MissionType::DailyMission))
                dailyMissions.push_back(mission->MissionID);
        }
    for (const Sheet::Line &row : Sheet(folder + "mission_texts.tsv"))
        addText(APIRequestFunc::GetMissionText, "2;" + row.text("code") + ";-1", encoded(row.languages()));
}

void Content::readEvents(const std::string &folder) {
    for (const Sheet::Line &row : Sheet(folder + "seasons.tsv")) {
        const std::int32_t type = row.number("type");
        seasons[type] = recurring(row);
        addText(APIRequestFunc::GetEventText, row.text("type") + ";-1", encoded(row.languages()));
    }
    for (const Sheet::Line &row : Sheet(folder + "tournaments.tsv")) {
        Tournament &own = tournaments.emplace_back();
        own.id = row.number("id");
        own.variant = variantOf(row);
        own.fee = row.number("gold") + row.number("coins");
        own.feeKind = row.number("gold") > 0 ? 1 : row.number("coins") > 0 ? 2 : -1;
        own.code = row.text("code");
        own.games = row.number("games", -1);
        own.skin = row.number("skin", -1);
        own.seconds = row.number("seconds");
        own.speed = row.number("speed", -1);
        own.isForGroups = row.text("groups") == "yes";
        own.names = row.languages();
        own.when = recurring(row);
    }
    for (const Sheet::Line &row : Sheet(folder + "tournament_messages.tsv"))
        for (Tournament &own : tournaments)
            if (own.id == row.number("tournament"))
                own.messages = row.languages();
    for (const Sheet::Line &row : Sheet(folder + "special_events.tsv")) {
        SpecialEvent &own = specialEvents.emplace_back();
        own.id = row.number("id");
        own.variant = variantOf(row);
        own.games = row.number("games", -1);
        own.window = std::max(row.number("counting", 1), 1);
        own.code = row.text("code");
        own.when = recurring(row);
    }
}

void Content::readShop(const std::string &folder) {
    for (const Sheet::Line &row : Sheet(folder + "shop.tsv"))
        if (const auto item = ShopItem::Parse(lineOf(ShopItem::lineForm(), row)))
            items[item->PriceItem_ID] = *item;
        else
            Log::warning(row.place() + " is no item of the shop");
    eachTitled(Sheet(folder + "shop_texts.tsv"), [this](const Sheet::Line &row, const Texts &both) {
        addText(APIRequestFunc::GetShopItemText, row.text("item"), both);
    });
}

void Content::readMails(const std::string &folder) {
    eachTitled(Sheet(folder + "mails.tsv"), [this](const Sheet::Line &row, const Texts &both) {
        mails[row.number("type")] = {row.text("rewards"), row.number("days", 30)};
        addText(APIRequestFunc::GetMailTemplateList, row.text("type"), both);
    });
    for (const Sheet::Line &row : Sheet(folder + "gift_codes.tsv"))
        giftCodes[row.text("code")] = {row.text("rewards"), row.text("ends"), row.number("kind", 1)};
}

void Content::readKings(const std::string &path) {
    for (const Sheet::Line &row : Sheet(path))
        kingPatterns[variantOf(row)] =
            StringExtension::ToIntList(row.text("patterns"), {","}, 0, SplitOptions::RemoveEmptyEntries);
}

const Tournament *Content::tournament(std::int32_t eventId) const {
    const auto found =
        std::find_if(tournaments.begin(), tournaments.end(), [=](const Tournament &own) { return own.id == eventId / 1000; });
    return found == tournaments.end() ? nullptr : &*found;
}

const SpecialEvent *Content::specialEvent(std::int32_t eventId) const {
    const auto found = std::find_if(specialEvents.begin(), specialEvents.end(),
                                    [=](const SpecialEvent &own) { return own.id == eventId / 1000; });
    return found == specialEvents.end() ? nullptr : &*found;
}
