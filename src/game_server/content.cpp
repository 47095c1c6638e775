#include "game_server/content.h"

#include "base/files.h"
#include "data/records/events.h"
#include "foundation/core/string_extension.h"
#include "foundation/core/text_encoding.h"
#include "rules/patterns_tables.h"

#include <algorithm>
#include <stdexcept>

namespace {

// --- What the columns hold

Cell variant() {
    Cell names = Cell::word(enumForm(kSeasonVariants[0]));
    for (const MJ_TYPE type : kSeasonVariants)
        if (type != kSeasonVariants[0])
            names = names.orElse(enumForm(type));
    return names;
}

Cell plain() { return Cell::matching("[ -\"%-:<-~]+", "plain letters, digits and signs, without ; # $"); }

Cell rewards() {
    const std::string one = "([123],[1-9][0-9]{0,8}|8,[1-9][0-9]{0,8},0,[0-5])";
    return Cell::matching(one + "(@" + one + ")*", "rewards like 2,500@3,10");
}

Cell numbers() { return Cell::matching("-?[0-9]{1,3}(,-?[0-9]{1,3})*", "numbers joined by ,"); }

Cell giftCode() {
    Cell code = Cell::matching("[A-Z0-9]{2}(0[1-9]|[1-9][0-9])[123][A-Z0-9]{11}", "a gift code as told at the file's head");
    code.read = [read = code.read](const std::string &text) { return read(upperCase(text)); }; // as players' are
    return code;
}

Cell anyOr(const char *word, std::int32_t least, std::int32_t most = kMostAmount) {
    return Cell::number(least, most).orElse(word).orNothing();
}

const Column kPart{"part", Cell::word("title").orElse("content"), true};
constexpr std::int32_t kMostDays = 3650;

const Columns kMissions{{"MissionID", Cell::number(1), true},
                        {"MissionType", Cell::number(1, 2)},
                        {"ContentType", Cell::number(1, 11)},
                        {"ActionType", Cell::number(0)},
                        {"Stage", Cell::number(0)},
                        {"MJ_Type", Cell::number(0, 5).orElse("-2")},
                        {"Pattern", numbers()},
                        {"Fan", Cell::number(-1)},
                        {"RequireFreq", Cell::number(1)},
                        {"attachment", rewards()},
                        {"Description", Cell::text().orNothing()}};
const Columns kMissionTexts{{"code", Cell::number(-14), true}};

Columns during(Columns own) {
    own.push_back({"start", Cell::date()});
    own.push_back({"end", Cell::date()});
    own.push_back({"every", anyOr("month", 1, kMostDays)});
    return own;
}

const Columns kSeasons = during({{"type", Cell::number(kSeasonType, kSeasonType + 4), true}});
const Columns kTournaments = during({{"id", Cell::number(100, 999), true},
                                     {"variant", variant()},
                                     {"gold", Cell::number(0).orNothing()},
                                     {"coins", Cell::number(0).orNothing()},
                                     {"code", plain().orNothing()},
                                     {"games", anyOr("-1", 1)},
                                     {"seconds", anyOr("0", 31, 3600)},
                                     {"skin", Cell::number(-1, 4).orNothing()},
                                     {"speed", Cell::number(-1, 4).orNothing()},
                                     {"groups", Cell::word("yes").orNothing()}});
const Columns kMessages{{"tournament", Cell::number(100, 999), true}};
const Columns kSpecialEvents = during({{"id", Cell::number(500, 999), true},
                                       {"variant", variant()},
                                       {"code", plain().orNothing()},
                                       {"games", anyOr("-1", 1)},
                                       {"counting", Cell::number(1, 100).orNothing()}});

const Columns kShop{{"PriceItem_ID", Cell::number(100), true},
                    {"Type", Cell::word("1")},
                    {"Classification", Cell::number(2, 3)},
                    {"ProductID", plain().orNothing()},
                    {"ItemName", plain()},
                    {"SourceCurrency", Cell::number(2, 4)},
                    {"SourceAmount", Cell::number(0)},
                    {"TargetCurrency", Cell::number(2, 4).orElse("0")},
                    {"TargetAmount", Cell::number(0)},
                    {"Attachment_str", rewards().orNothing()},
                    {"Condition",
                     Cell::matching("(%?(Lvl[0-9]{1,3}|Free[0-9]{1,6}|Buy[01]|ltime([0-9]{1,3}D|[0-9]{1,3}H|[0-9]{1,3}D[0-9]{1,2}H)|"
                                    "timeSameProduct(Setting)?)(?=%|$))+",
                                    "conditions like Lvl10%ltime3D12H")
                         .orNothing()},
                    {"MaxQuota", Cell::number(1).orElse("-1")},
                    {"LimitedTime", Cell::word("0")},
                    {"StartTime", Cell::date().orNothing()},
                    {"EndTime", Cell::date().orNothing()},
                    {"Ordering", Cell::number(0)},
                    {"Enable", Cell::word("1")}};
const Columns kShopTexts{{"item", Cell::number(1), true}, kPart};
const Columns kMails{{"type", Cell::number(1, 2), true},
                     kPart,
                     {"rewards", rewards().orNothing()},
                     {"days", Cell::number(1, kMostDays).orNothing()}};
const Columns kGifts{
    {"code", giftCode(), true}, {"kind", Cell::number(1, 3)}, {"ends", Cell::date().orNothing()}, {"rewards", rewards()}};
const Columns kKings{{"variant", variant(), true}, {"patterns", numbers()}};

// --- Settings: each value of the configuration's records has its own name there.

using Settings = std::map<std::string, std::string, std::less<>>;

Cell value() { return Cell::matching("[ -#%-+\\--~]+", "plain letters, digits and signs, without , $"); }

// Games find the pages below their own assets.
Cell page(const std::string &folder) {
    const auto isThere = [folder](const std::string &text) {
        constexpr std::string_view kFolder = "server/";
        return text.starts_with("http://") || text.starts_with("https://") ||
               (text.starts_with(kFolder) && Files::current().exists(folder + text.substr(kFolder.size())));
    };
    return {"an address that begins with https:// or a page in server/pages/",
            [=, read = value().read](const std::string &text) { return isThere(text) ? read(text) : std::nullopt; }};
}

// What is a number by default stays one.
template <class Record>
void addSettings(Columns &known, const Cell &number) {
    const Record usual;
    for (const LineField &field : Record::lineForm().fields()) {
        std::string text;
        field.print(text, &usual);
        const bool isNumber = !text.empty() && text.find_first_not_of("0123456789") == text.npos;
        known.push_back({field.name, isNumber ? number : value()});
    }
}

Columns knownSettings(const std::string &folder) {
    const Cell version = Cell::matching("[0-9]{1,6}([.][0-9]{1,9})*", "a version like 2.00639");
    Columns known{{"country", Cell::matching("[A-Z]{2}", "the two letters of a country")},
                  {"Max_Level", Cell::number(1, 999)},
                  {"Mail_Limit", Cell::number(1)},
                  {"NewAdsDate", Cell::date()}};
    for (const char *name : {"Version", "MinVersion", "IOSVersion"})
        known.push_back({name, version});
    for (const char *name : {"page.english", "page.chinese", "news_url_en", "news_url_zh_tw", "nametourment_info_url"})
        known.push_back({name, page(folder)});
    addSettings<Config_Server>(known, Cell::number(0, 1));
    addSettings<Config_FuncOnOff>(known, Cell::number(0, 1));
    addSettings<Config_Game>(known, Cell::number(0));
    std::erase_if(known, [](const Column &setting) { return setting.name.starts_with("Server"); }); // it tells its address itself
    return known;
}

// One that is missing keeps its default.
template <class Record>
void readValues(Record &record, const Settings &settings) {
    for (const LineField &field : Record::lineForm().fields())
        if (const auto value = settings.find(field.name); value != settings.end())
            field.read(value->second, field, &record);
}

// --- Lines

// The columns of such a sheet bear the names of the record's fields.
std::string lineOf(const LineForm &form, const Sheet::Line &row) {
    std::string line;
    for (const LineField &field : form.fields())
        (line += &field == form.fields().data() ? "" : ";") += row.text(field.name);
    return line;
}

std::int32_t variantOf(const Sheet::Line &row) {
    return static_cast<std::int32_t>(variantNamed(row.text("variant")).value_or(MJ_TYPE::Korvane));
}

DateTime monthsLater(DateTime time, std::int32_t months) {
    const std::int32_t month = time.year() * 12 + time.month() - 1 + months;
    const DateTime first(month / 12, month % 12 + 1, 1);
    const std::chrono::year_month_day_last last(std::chrono::year(first.year()),
                                                std::chrono::month_day_last(std::chrono::month(static_cast<unsigned>(first.month()))));
    const int day = std::min(time.day(), static_cast<int>(static_cast<unsigned>(last.day())));
    return first + std::chrono::days(day - 1) + time.timeOfDay();
}

Recurring recurring(const Sheet::Line &row, const char *id, const std::string &kind) {
    const Recurring when{row.number(id), kind + " " + row.text(id) + " " + row.text("variant"), row.date("start"), row.date("end"), row.text("every") == "month" ? -1 : row.number("every")};
    row.demand(when.start < when.end, "an end behind the start");
    row.demand(when.everyDays == 0 || when.end <= when.turn(1).start, "an end before it comes round again");
    return when;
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
    for (const auto read : {&Content::readConfiguration, &Content::readMissions, &Content::readSeasons, &Content::readTournaments, &Content::readSpecialEvents,
                            &Content::readShop, &Content::readMails, &Content::readGifts, &Content::readKings})
        (this->*read)(folder, slips);
    if (!slips.empty())
        throw std::runtime_error(ListExtension::ToCSV(slips, "\n"));
}

void Content::readConfiguration(const std::string &folder, Slips &slips) {
    const Settings settings = readSettings(folder + "configuration.txt", knownSettings(folder), slips);
    readValues(server, settings);
    readValues(switches, settings);
    readValues(game, settings);
    for (const auto &[name, value] : {std::pair("page.english", &pageEnglish), {"page.chinese", &pageChinese}, {"country", &country}})
        if (const auto found = settings.find(name); found != settings.end())
            *value = found->second;
    if (pageEnglish.empty() || pageChinese.empty())
        pageEnglish = pageChinese = pageEnglish + pageChinese;
}

void Content::addText(APIRequestFunc kind, std::string key, const Texts &own) {
    texts.push_back({static_cast<std::int32_t>(kind), std::move(key), own});
}

void Content::readMissions(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "missions.tsv", kMissions, slips))
        if (const auto mission = db_shr_mission::Parse(lineOf(db_shr_mission::lineForm(), row))) {
            constexpr std::int32_t kWinsWithPattern = 3;
            row.demand(mission->ContentType != kWinsWithPattern || mission->Pattern[0] > 0, "a pattern for this content");
            missions[mission->MissionID] = *mission;
            if (mission->MissionType == static_cast<std::int32_t>(MissionType::DailyMission))
                dailyMissions.push_back(mission->MissionID);
        }
    for (const Sheet::Line &row : Sheet(folder + "mission_texts.tsv", kMissionTexts, slips))
        addText(APIRequestFunc::GetMissionText, "2;" + row.text("code") + ";-1", encoded(textsOf(row)));
}

void Content::readSeasons(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "seasons.tsv", kSeasons, slips)) {
        seasons[row.number("type")] = recurring(row, "type", "season");
        addText(APIRequestFunc::GetEventText, row.text("type") + ";-1", encoded(textsOf(row)));
    }
}

void Content::readTournaments(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "tournaments.tsv", kTournaments, slips)) {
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
        own.names = textsOf(row);
        own.when = recurring(row, "id", "tournament");
    }
    for (const Sheet::Line &row : Sheet(folder + "tournament_messages.tsv", kMessages, slips)) {
        const auto own = std::ranges::find(tournaments, row.number("tournament"), &Tournament::id);
        row.demand(own != tournaments.end(), "a tournament of tournaments.tsv");
        if (own != tournaments.end())
            own->messages = textsOf(row);
    }
}

void Content::readSpecialEvents(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "special_events.tsv", kSpecialEvents, slips)) {
        SpecialEvent &own = specialEvents.emplace_back();
        own.id = row.number("id");
        own.variant = variantOf(row);
        own.games = row.number("games", -1);
        own.window = row.number("counting", 1);
        own.code = row.text("code");
        own.when = recurring(row, "id", "special event");
    }
}

void Content::readShop(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "shop.tsv", kShop, slips))
        if (const auto item = ShopItem::Parse(lineOf(ShopItem::lineForm(), row))) {
            const bool isPackage = item->TargetCurrency == CurrencyType::Unknown;
            row.demand(isPackage != item->Attachment_str.empty() && isPackage == (item->TargetAmount == 0),
                       "an amount of the TargetCurrency, or 0 and 0 and a package's rewards");
            row.demand(item->EndTime.empty() || item->StartTime < item->EndTime, "an EndTime behind the StartTime");
            items[item->PriceItem_ID] = *item;
        }
    eachTitled(Sheet(folder + "shop_texts.tsv", kShopTexts, slips), "item", [this](const Sheet::Line &row, const Texts &both) {
        const std::int32_t id = row.number("item");
        const auto isIt = [=](const ShopItem &item) { return item.PriceItem_ID == id; };
        row.demand(items.contains(id) || findRow(ShopItemTable::DefaultHardCodeShopItemList_with_non_Adv(), isIt), "an item of shop.tsv");
        addText(APIRequestFunc::GetShopItemText, row.text("item"), both);
    });
}

void Content::readMails(const std::string &folder, Slips &slips) {
    eachTitled(Sheet(folder + "mails.tsv", kMails, slips), "type", [this](const Sheet::Line &row, const Texts &both) {
        textsOf(row);
        mails[row.number("type")] = {row.text("rewards"), row.number("days", 30)};
        addText(APIRequestFunc::GetMailTemplateList, row.text("type"), both);
    });
}

void Content::readGifts(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "gift_codes.tsv", kGifts, slips)) {
        constexpr std::size_t kKind = 4;
        const std::string code = row.text("code"), kind = row.text("kind");
        row.demand(code.substr(0, kKind) + kind == code.substr(0, kKind + 1), "the same kind as in the code");
        giftCodes[code] = {row.text("rewards"), row.text("ends"), row.number("kind")};
    }
}

void Content::readKings(const std::string &folder, Slips &slips) {
    for (const Sheet::Line &row : Sheet(folder + "king_patterns.tsv", kKings, slips)) {
        const auto patterns = StringExtension::ToIntList(row.text("patterns"), {","}, 0, SplitOptions::RemoveEmptyEntries);
        const auto most = static_cast<int>(patternTable(static_cast<MJ_TYPE>(variantOf(row))).size());
        row.demand(std::ranges::all_of(patterns, [=](int pattern) { return pattern >= 1 && pattern <= most; }),
                   "patterns from 1 to " + std::to_string(most));
        kingPatterns[variantOf(row)] = patterns;
    }
}
