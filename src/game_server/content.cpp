#include "game_server/content.h"

#include "base/files.h"
#include "data/records/events.h"
#include "foundation/core/string_extension.h"
#include "game_server/columns.h"
#include "game_server/mails.h"
#include "rules/patterns_tables.h"
#include "table/record/match_bounds.h"

#include <algorithm>
#include <stdexcept>

namespace {

using Settings = std::map<std::string, std::string, std::less<>>;

// One that is missing keeps its default.
template <class Record>
void readValues(Record &record, const Settings &settings) {
    for (const LineField &field : Record::lineForm().fields())
        if (const auto value = settings.find(field.name); value != settings.end())
            field.read(value->second, field, &record);
}

// The columns of such a sheet bear the names of the record's fields.
std::string lineOf(const LineForm &form, const Sheet::Line &row) {
    std::string line;
    for (const LineField &field : form.fields())
        (line += &field == form.fields().data() ? "" : ";") += row.text(field.name);
    return line;
}

MJ_TYPE variantOf(const Sheet::Line &row) { return variantNamed(row.text("variant")).value_or(MJ_TYPE::Korvane); }

DateTime monthsLater(DateTime time, int months) {
    const auto month = std::chrono::year(time.year()) / std::chrono::month(static_cast<unsigned>(time.month())) + std::chrono::months(months);
    const auto number = [](auto part) { return static_cast<int>(static_cast<unsigned>(part)); };
    const int day = std::min(time.day(), number((month / std::chrono::last).day()));
    return DateTime(static_cast<int>(month.year()), number(month.month()), day) + time.timeOfDay();
}

Recurring recurring(const Sheet::Line &row, const char *id, const std::string &kind) {
    const Recurring when{row.number(id), kind + " " + row.text(id) + " " + row.text("variant"), row.date("start"), row.date("end"),
                         row.text("every") == "month" ? -1 : row.number("every")};
    row.demand(when.start < when.end, "an end behind the start");
    row.demand(when.everyDays == 0 || when.end <= when.turn(1).start, "an end before it comes round again");
    return when;
}

// Looks at the ten years after both have begun.
bool takePlaceAtOnce(const Recurring &one, const Recurring &other) {
    const DateTime begin = std::max(one.start, other.start), end = begin + std::chrono::days(3650);
    for (DateTime time = begin; time < end;) {
        const Recurring::Turn a = one.turnAt(time), b = other.turnAt(time);
        if (a.start < b.end && b.start < a.end)
            return true;
        const DateTime next = std::min(a.end, b.end);
        if (next <= time)
            return false; // the other one comes when this one is over for good
        time = next;
    }
    return false;
}

void demandPossible(const Sheet::Line &row, db_shr_mission &mission) {
    const std::int32_t mostFan = missionKind(mission.ContentType).mostFan;
    row.demand(mostFan == 0 || (mission.Fan >= 1 && mission.Fan <= mostFan), "a Fan from 1 to " + std::to_string(mostFan) + " for this content");
    if (mission.ContentType != MissionContent::PatternWon)
        return;
    const MJ_TYPE variant = mission.MJ_Type == db_shr_mission::ANYMJTYPE ? MJ_TYPE::Korvane : mission.MJ_Type;
    const auto own = static_cast<std::size_t>(variant);
    const bool isThere = own < mission.Pattern.size() && isPattern(variant, mission.Pattern[own]);
    row.demand(isThere, "a pattern of the variant for this content");
    if (isThere)
        mission.Pattern[0] = mission.Pattern[own]; // games count the variant's own and name the first one
}

// Whether it gives only the currency that it costs, and no more of it.
bool isLoss(const ShopItem &item) {
    if (item.TargetCurrency != CurrencyType::Unknown)
        return item.TargetCurrency == item.SourceCurrency && item.TargetAmount <= item.SourceAmount;
    std::int64_t back = 0;
    for (const auto &reward : item.Attachments)
        if (reward->CompareWithCurrencyType(item.SourceCurrency))
            back += reward->Amount;
        else
            return false;
    return back <= item.SourceAmount;
}

Texts textsOf(const Sheet::Line &row) {
    const Texts texts = row.languages();
    row.demand(!texts[0].empty(), "a text in one language at least");
    return texts;
}

Texts encoded(Texts texts) {
    for (std::string &text : texts)
        text = StringExtension::UTF8Encode(text);
    return texts;
}

// Titles and contents stand in rows of their own, one above the other.
template <class Take>
void eachTitled(const Sheet &sheet, const char *id, Take take) {
    constexpr const char *kPair = "a title and right below it the content that belongs to it";
    const Sheet::Line *title = nullptr;
    for (const Sheet::Line &row : sheet) {
        const bool isTitle = row.text("part") == "title";
        row.demand(isTitle ? !title : title && title->text(id) == row.text(id), kPair);
        if (!isTitle && title) {
            Texts both = encoded(textsOf(*title));
            const Texts contents = encoded(row.languages());
            for (std::size_t i = 0; i < both.size(); ++i)
                both[i] += ";" + contents[i];
            take(row, both);
        }
        title = isTitle ? &row : nullptr;
    }
    if (title)
        title->demand(false, kPair);
}

} // namespace

Recurring::Turn Recurring::turn(std::int32_t number) const {
    if (everyDays < 0) {
        // In a shorter month the last day stands for those that it lacks; a day's end is the next one's midnight.
        constexpr TimeSpan kInstant(1);
        const DateTime from = monthsLater(start, number), to = monthsLater(end - kInstant, number) + kInstant;
        return {number, from, to > from ? to : from + (end - start)};
    }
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
    if (Files::current().list(folder).empty())
        throw std::runtime_error("there is no folder " + folder + " with the server's content");
    Slips slips;
    for (const auto read : {&Content::readConfiguration, &Content::readMissions, &Content::readSeasons, &Content::readTournaments,
                            &Content::readSpecialEvents, &Content::readShop, &Content::readMails, &Content::readGifts, &Content::readKings})
        (this->*read)(folder, slips);
    if (!slips.empty())
        throw std::runtime_error(ListExtension::ToCSV(slips, "\n"));
}

void Content::readConfiguration(const std::string &folder, Slips &slips) {
    const Settings settings = readSettings(folder + "configuration.txt", columns::settings(folder), slips);
    readValues(server, settings);
    readValues(switches, settings);
    readValues(game, settings);
    if (Config_Server::VersionComparison(server.MinVersion, server.Version) > 0) // locks everybody out
        slips.push_back(folder + "configuration.txt: expected a MinVersion that is not above the Version");
    for (const auto &[name, value] : {std::pair("page.english", &pageEnglish), {"page.chinese", &pageChinese}, {"country", &country}})
        if (const auto found = settings.find(name); found != settings.end())
            *value = found->second;
    // Their numbers tell whether a player has looked at the latest ones.
    addText(APIRequestFunc::Update_Look_News, "", {game.news_url_zh_tw, game.news_url_en, game.news_url_en, game.news_url_en});
    if (pageEnglish.empty() || pageChinese.empty())
        pageEnglish = pageChinese = pageEnglish + pageChinese;
}

void Content::addText(APIRequestFunc kind, std::string key, const Texts &own) {
    texts.push_back({static_cast<std::int32_t>(kind), std::move(key), own});
}

void Content::readMissions(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "missions.tsv", columns::missions, slips))
        if (const auto mission = db_shr_mission::Parse(lineOf(db_shr_mission::lineForm(), row))) {
            demandPossible(row, *mission);
            missions[mission->MissionID] = *mission;
            if (mission->MissionType == static_cast<std::int32_t>(MissionType::DailyMission))
                dailyMissions.push_back(mission->MissionID);
        }
    for (const Sheet::Line &row : Sheet(folder + "mission_texts.tsv", columns::missionTexts, slips))
        addText(APIRequestFunc::GetMissionText, "2;" + row.text("code") + ";-1", encoded(textsOf(row)));
}

void Content::readSeasons(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "seasons.tsv", columns::seasons, slips)) {
        seasons[row.number("type")] = recurring(row, "type", "season");
        addText(APIRequestFunc::GetEventText, row.text("type") + ";-1", encoded(textsOf(row)));
    }
}

void Content::readTournaments(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "tournaments.tsv", columns::tournaments, slips)) {
        Tournament &own = tournaments.emplace_back();
        own.id = row.number("id");
        own.variant = variantOf(row);
        const std::int32_t gold = row.number("gold"), coins = row.number("coins");
        row.demand(gold == 0 || coins == 0, "a fee in gold or in coins, not in both");
        own.fee = gold + coins;
        own.feeKind = gold > 0 ? 1 : coins > 0 ? 2 : -1;
        own.code = row.text("code");
        own.games = row.number("games", -1);
        own.skin = row.number("skin", -1);
        own.seconds = row.number("seconds");
        own.speed = row.number("speed", -1);
        own.isForGroups = row.text("groups") == "yes";
        row.demand(!own.isForGroups || own.variant != MJ_TYPE::ZUNGJUNG, "no groups in ZUNGJUNG");
        own.names = textsOf(row);
        own.when = recurring(row, "id", "tournament");
    }
    for (const Sheet::Line &row : Sheet(folder + "tournament_messages.tsv", columns::messages, slips)) {
        const auto own = std::ranges::find(tournaments, row.number("tournament"), &Tournament::id);
        row.demand(own != tournaments.end(), "a tournament of tournaments.tsv");
        if (own != tournaments.end())
            own->messages = textsOf(row);
    }
}

void Content::readSpecialEvents(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "special_events.tsv", columns::specialEvents, slips)) {
        SpecialEvent &own = specialEvents.emplace_back();
        own.id = row.number("id");
        own.variant = variantOf(row);
        own.games = row.number("games", -1);
        own.window = row.number("counting", 1);
        own.code = row.text("code");
        own.when = recurring(row, "id", "special event");
        row.demand(own.games < 0 || own.games >= own.window, "as many games as are counting, or more");
        row.demand(std::none_of(specialEvents.begin(), specialEvents.end() - 1,
                                [&](const SpecialEvent &other) { return takePlaceAtOnce(own.when, other.when); }),
                   "a time without another special event");
    }
}

void Content::readShop(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "shop.tsv", columns::shop, slips))
        if (const auto item = ShopItem::Parse(lineOf(ShopItem::lineForm(), row))) {
            const bool isPackage = item->TargetCurrency == CurrencyType::Unknown;
            row.demand(isPackage != item->Attachment_str.empty() && isPackage == (item->TargetAmount == 0),
                       "an amount of the TargetCurrency, or 0 and 0 and a package's rewards");
            row.demand(!isLoss(*item), "more than it costs, or something else");
            row.demand(item->EndTime.empty() || item->StartTime < item->EndTime, "an EndTime behind the StartTime");
            items[item->PriceItem_ID] = *item;
        }
    eachTitled(Sheet(folder + "shop_texts.tsv", columns::shopTexts, slips), "item", [this](const Sheet::Line &row, const Texts &both) {
        const std::int32_t id = row.number("item");
        const auto isIt = [=](const ShopItem &item) { return item.PriceItem_ID == id; };
        row.demand(items.contains(id) || findRow(ShopItemTable::DefaultHardCodeShopItemList_with_non_Adv(), isIt), "an item of shop.tsv");
        addText(APIRequestFunc::GetShopItemText, row.text("item"), both);
    });
}

void Content::readMails(const std::string &folder, Slips &slips) {
    const Sheet sheet(folder + "mails.tsv", columns::mails, slips);
    for (const Sheet::Line &row : sheet)
        row.demand(row.text("part") == "content" || (row.text("rewards") + row.text("days")).empty(),
                   "rewards and days in the content's line");
    eachTitled(sheet, "type", [this](const Sheet::Line &row, const Texts &both) {
        textsOf(row);
        mails[row.number("type")] = {row.text("rewards"), row.number("days", 30)};
        addText(APIRequestFunc::GetMailTemplateList, row.text("type"), both);
    });
}

void Content::readGifts(const std::string &folder, Slips &slips) {
    const Sheet sheet(folder + "gift_codes.tsv", columns::gifts, slips);
    if (sheet.begin() != sheet.end())
        sheet.begin()->demand(mails.contains(static_cast<std::int32_t>(MailType::Gift)), "a mail of type 2 in mails.tsv, which brings the gift");
    for (const Sheet::Line &row : sheet) {
        constexpr std::size_t kKind = 4;
        const std::string code = row.text("code"), kind = row.text("kind");
        row.demand(code.substr(0, kKind) + kind == code.substr(0, kKind + 1), "the same kind as in the code");
        giftCodes[code] = {row.text("rewards"), row.text("ends"), row.number("kind")};
    }
}

void Content::readKings(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "king_patterns.tsv", columns::kings, slips)) {
        const auto patterns = StringExtension::ToIntList(row.text("patterns"), {","}, 0, SplitOptions::RemoveEmptyEntries);
        row.demand(std::ranges::all_of(patterns, [&](int pattern) { return isPattern(variantOf(row), pattern); }),
                   "patterns from 1 to " + std::to_string(patternTable(variantOf(row)).size()));
        kingPatterns[variantOf(row)] = patterns;
    }
}
