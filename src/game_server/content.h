// Content: what the operator of a server offers its players, read once from the files in assets/server. Each file's head
// tells how to change it. One mistyped price would give the shop away, so a server begins with sound files or not at all.
#pragma once

#include "calls/call_codes.h"
#include "data/records/configuration.h"
#include "data/records/missions.h"
#include "data/records/shop.h"
#include "foundation/core/date_time.h"
#include "game_server/sheet.h"
#include "rules/tile.h"

#include <map>
#include <string>
#include <vector>

using Texts = std::array<std::string, 4>; // by LanguageEnum

// A text that clients keep a copy of: the kind is the code of the call that fetches it. Key and texts are the fields
// around the language's number as they travel.
struct SharedText {
    std::int32_t kind = 0;
    std::string key;
    Texts texts;
};

// What comes round again: each month's season, each week's tournament.
struct Recurring {
    std::int32_t id = 0;        // of what comes round
    std::string owner;          // the same in words, and what else never changes about it
    DateTime start, end;        // the first time
    std::int32_t everyDays = 0; // 0: only once; -1: each calendar month

    struct Turn {
        std::int32_t number = 0;
        DateTime start, end;
        bool isRunning(DateTime now) const { return start <= now && now < end; }
    };
    Turn turnAt(DateTime now) const; // the one that runs or comes next; the last one once all are over
    Turn turn(std::int32_t number) const;
};

struct Tournament {
    std::int32_t id = 0;
    MJ_TYPE variant = MJ_TYPE::Korvane;
    std::int32_t feeKind = -1, fee = 0, games = -1, skin = -1, seconds = 0, speed = -1;
    bool isForGroups = false;
    std::string code;
    Texts names, messages;
    Recurring when;
};

struct SpecialEvent {
    std::int32_t id = 0, games = -1, window = 1;
    MJ_TYPE variant = MJ_TYPE::Korvane;
    std::string code;
    Recurring when;
};

struct MailTemplate {
    std::string rewards;
    std::int32_t days = 30;
};

struct GiftCode {
    std::string rewards, ends;
    std::int32_t kind = 1;
};

struct Content {
    explicit Content(const std::string &folder); // throws where something in it cannot be understood

    Config_Server server;
    Config_FuncOnOff switches;
    Config_Game game;
    std::string pageEnglish, pageChinese; // the announcements; none: the game's own
    std::string country = "HK";

    std::map<std::int32_t, db_shr_mission> missions;
    std::vector<std::int32_t> dailyMissions;   // their ids
    std::map<std::int32_t, Recurring> seasons; // by event type
    std::vector<Tournament> tournaments;
    std::vector<SpecialEvent> specialEvents;
    std::map<std::int32_t, ShopItem> items;
    std::map<std::int32_t, MailTemplate> mails;
    std::map<std::string, GiftCode, std::less<>> giftCodes;
    std::map<MJ_TYPE, std::vector<std::int32_t>> kingPatterns;
    std::vector<SharedText> texts;

private:
    void readConfiguration(const std::string &folder, Slips &slips);
    void readMissions(const std::string &folder, Slips &slips);
    void readSeasons(const std::string &folder, Slips &slips);
    void readTournaments(const std::string &folder, Slips &slips);
    void readSpecialEvents(const std::string &folder, Slips &slips);
    void readShop(const std::string &folder, Slips &slips);
    void readMails(const std::string &folder, Slips &slips);
    void readGifts(const std::string &folder, Slips &slips);
    void readKings(const std::string &folder, Slips &slips);
    void addText(APIRequestFunc kind, std::string key, const Texts &texts);
};

constexpr std::int32_t kSeasonType = 10; // of the house's own rules; the other variants' follow it in this order
inline constexpr MJ_TYPE kSeasonVariants[] = {MJ_TYPE::Korvane, MJ_TYPE::CANTON, MJ_TYPE::TAIWAN, MJ_TYPE::TW16,
                                              MJ_TYPE::ZUNGJUNG};
