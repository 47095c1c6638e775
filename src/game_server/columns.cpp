#include "game_server/columns.h"

#include "base/files.h"
#include "foundation/core/names.h"
#include "foundation/core/text_encoding.h"
#include "game_server/content.h"

namespace {

Cell variant() {
    Cell names = Cell::word(enumForm(kSeasonVariants[0]));
    for (const MJ_TYPE type : kSeasonVariants)
        if (type != kSeasonVariants[0])
            names = names.orElse(enumForm(type));
    return names;
}

// What a mission may count.
Cell content() {
    Cell numbers;
    for (const MissionKind &kind : kMissionKinds)
        if (const std::string number = std::to_string(static_cast<std::int32_t>(kind.content)); kind.isOffered)
            numbers = numbers.read ? numbers.orElse(number) : Cell::word(number);
    return numbers;
}

// Their codes go down from -2.
constexpr std::int32_t kLastMissionText =
    std::ranges::min(kMissionKinds, {}, [](const MissionKind &kind) { return kind.words[0].description; }).words[0].description;

Cell plain() { return Cell::matching("[ -\"%-:<-~]+", "plain letters, digits and signs, without ; # $"); }

Cell list(const std::string &one, char separator, const char *expected) {
    return Cell::matching("(" + one + ")(" + separator + "(" + one + "))*", expected);
}

Cell numbers() { return list("-?[0-9]{1,3}", ',', "numbers joined by ,"); }
Cell rewards() { return list("[123],[1-9][0-9]{0,8}|8,[1-9][0-9]{0,8},0,[0-5]", '@', "rewards like 2,500@3,10"); }
Cell conditions() {
    return list("Lvl[0-9]{1,3}|Free[1-9][0-9]{0,5}|Buy[01]|ltime([1-9][0-9]{0,2}D([1-9][0-9]?H)?|[1-9][0-9]?H)|timeSameProduct(Setting)?", '%',
                "conditions like Lvl10%ltime3D12H");
}

// Players type it, in any letter case; games send nothing that holds a forbidden word.
Cell code(const std::string &pattern, const std::string &expected) {
    Cell code = Cell::matching(pattern, expected);
    code.read = [read = code.read](const std::string &text) {
        const bool isForbidden = IllegalNameFilter::Share && IllegalNameFilter::Share->ContainsIllegal(text);
        return isForbidden ? std::nullopt : read(upperCase(text));
    };
    return code;
}
Cell entryCode() { return code("[A-Z0-9]{4,12}", "4 to 12 letters and digits as told at the file's head"); }
Cell giftCode() { return code("[A-Z0-9]{2}(0[1-9]|[1-9][0-9])[123][A-Z0-9]{11}", "a gift code as told at the file's head"); }

Cell anyOr(const char *word, std::int32_t least, std::int32_t most = kMostAmount) {
    return Cell::number(least, most).orElse(word).orNothing();
}

const Column kPart{"part", Cell::word("title").orElse("content"), true};
constexpr std::int32_t kMostDays = 3650;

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

Columns during(Columns own) {
    own.push_back({"start", Cell::date()});
    own.push_back({"end", Cell::date()});
    own.push_back({"every", anyOr("month", 1, kMostDays)});
    return own;
}

} // namespace

namespace columns {

const Columns missions{{"MissionID", Cell::number(1), true},
                       {"MissionType", Cell::number(1, 2)},
                       {"ContentType", content()},
                       {"ActionType", Cell::number(0)},
                       {"Stage", Cell::number(0)},
                       {"MJ_Type", Cell::number(0, 5).orElse("-2")},
                       {"Pattern", numbers()},
                       {"Fan", Cell::number(-1)},
                       {"RequireFreq", Cell::number(1)},
                       {"attachment", rewards()},
                       {"Description", Cell::text().orNothing()}};
const Columns missionTexts{{"code", Cell::number(kLastMissionText), true}};

const Columns seasons = during({{"type", Cell::number(kSeasonType, kSeasonType + 4), true}});
const Columns tournaments = during({{"id", Cell::number(100, 999), true},
                                    {"variant", variant()},
                                    {"gold", Cell::number(0).orNothing()},
                                    {"coins", Cell::number(0).orNothing()},
                                    {"code", entryCode().orNothing()},
                                    {"games", anyOr("-1", 1)},
                                    {"seconds", anyOr("0", 31, 3600)},
                                    {"skin", Cell::number(-1, 4).orNothing()},
                                    {"speed", Cell::number(-1, 4).orNothing()},
                                    {"groups", Cell::word("yes").orNothing()}});
const Columns messages{{"tournament", Cell::number(100, 999), true}};
const Columns specialEvents = during({{"id", Cell::number(500, 999), true},
                                      {"variant", variant()},
                                      {"code", entryCode().orNothing()},
                                      {"games", anyOr("-1", 1)},
                                      {"counting", Cell::number(1, 100).orNothing()}});

const Columns shop{{"PriceItem_ID", Cell::number(100), true},
                   {"Type", Cell::word("1")},
                   {"Classification", Cell::number(2, 3)},
                   {"ProductID", plain().orNothing()},
                   {"ItemName", plain()},
                   {"SourceCurrency", Cell::number(2, 4)},
                   {"SourceAmount", Cell::number(0)},
                   {"TargetCurrency", Cell::number(2, 4).orElse("0")},
                   {"TargetAmount", Cell::number(0)},
                   {"Attachment_str", rewards().orNothing()},
                   {"Condition", conditions().orNothing()},
                   {"MaxQuota", Cell::number(1).orElse("-1")},
                   {"LimitedTime", Cell::word("0")},
                   {"StartTime", Cell::date().orNothing()},
                   {"EndTime", Cell::date().orNothing()},
                   {"Ordering", Cell::number(0)},
                   {"Enable", Cell::word("1")}};
const Columns shopTexts{{"item", Cell::number(1), true}, kPart};
const Columns mails{{"type", Cell::number(1, 2), true},
                    kPart,
                    {"rewards", rewards().orNothing()},
                    {"days", Cell::number(1, kMostDays).orNothing()}};
const Columns gifts{
    {"code", giftCode(), true}, {"kind", Cell::number(1, 3)}, {"ends", Cell::date().orNothing()}, {"rewards", rewards()}};
const Columns kings{{"variant", variant(), true}, {"patterns", numbers()}};

// Each value of the configuration's records has its own name there.
Columns settings(const std::string &folder) {
    const Cell version = Cell::matching("[0-9]{1,6}([.][0-9]{1,9})*", "a version like 2.00639");
    Columns known{{"country", Cell::matching("[A-Z]{2}", "the two letters of a country")},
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

} // namespace columns
