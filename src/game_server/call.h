// What a function of the server is handed and what it gives back. A function is a row of its subject's table:
//
//     {APIRequestFunc::GetFanList, Who::Reads, [](Call &call) -> Answer { return call.database.rows("SELECT ...", call.id()); }}
//
// `Who` says who may ask and how: a booking that arrives a second time, because its answer was lost, gets that answer
// again and changes nothing.
#pragma once

#include "base/enum_names.h"
#include "calls/envelope.h"
#include "foundation/core/string_extension.h"
#include "foundation/core/text_encoding.h"
#include "game_server/accounts.h"
#include "game_server/computer_names.h"
#include "game_server/content.h"
#include "game_server/database.h"
#include "game_server/places.h"
#include "game_server/tries.h"

#include <span>

class Rooms;

// A payload, or a refusal, of which the client shows its own text.
struct Answer {
    Answer(std::string text) : payload(std::move(text)) {}
    Answer(const char *text) : payload(text) {}
    Answer(APIError error, std::string detail = {}) : error(error), payload(std::move(detail)) {}

    APIError error = APIError::NoError;
    std::string payload;
    bool keepsChanges = false; // what a refused call has changed is undone otherwise
};

// The game says that something went wrong, and does not ask again.
constexpr APIError kRefused = APIError::WrongPlayerId;

// Modes, variants and periods travel as numbers; here one becomes its type. A number that means nothing becomes the first
// member: none, or the day.
template <NamedEnum Kind>
Kind kindOf(std::int32_t number) {
    const auto kind = static_cast<Kind>(number);
    return enumName(kind).empty() ? static_cast<Kind>(enumMembers(kind).front().value) : kind;
}

// What is there for as long as the server runs.
struct ServerState {
    Database &database;
    const Content &content;
    const ComputerNames &computerNames;
    Random &random;
    Rooms &rooms;
    Tries &tries;
    Places &places;
    bool isForDevelopers = false;
    bool trustsAccounts = false; // of other companies: it serves its own device only
};

// A request on its way to the one who answers it.
struct Arrival {
    ApiRequest request;
    std::string digest;        // of its whole text
    std::string from, reached; // addresses: the player's and our own
    std::string stretched;     // the chosen password in it, if the answer depends on one
};

struct Call : ServerState {
    Call(const ServerState &room, const Arrival &arrival);

    const Arrival &arrival;
    const ApiRequest &request;
    std::vector<std::string> fields; // of the payload
    DateTime now = DateTimeWithZoneHK::Now();
    Account player{database}; // who asks, if the function wants to know
    bool isRepeated = false; // the player's last request came again

    std::int32_t id() const { return player.id(); }
    std::string device() const { return digestOf(request.password); } // as the books name it
    std::string text(std::size_t field) const { return field < fields.size() ? fields[field] : std::string(); }
    std::int32_t number(std::size_t field, std::int32_t fallback = -1) const {
        return StringExtension::ToInt32(text(field), fallback);
    }
    template <NamedEnum Kind>
    Kind kind(std::size_t field, Kind fallback = kindOf<Kind>(-1)) const {
        return kindOf<Kind>(number(field, static_cast<std::int32_t>(fallback)));
    }
    std::vector<std::int32_t> ids() const;                   // a payload of ids joined by ","
    Tries::Counts guesses(const std::string &secrets) const; // by whom a guess at one of these is counted
};

enum class Who {
    Anyone,
    Reads,      // a player whose request changes nothing that a repetition would spoil
    Books,      // a player; the answer is kept for a repetition
    SignsIn,    // a player; the answer holds a password and is not kept: `isRepeated` tells of a repetition
    Developers, // a player, where the server was started for developers
};

struct AnswerRow {
    APIRequestFunc func;
    Who who;
    Answer (*answer)(Call &call);
    // What has to be stretched before the answer; none where that is a refusal anyway.
    std::optional<ChosenPassword> (*password)(Call &call) = nullptr;
};
using AnswerRows = std::span<const AnswerRow>;

inline void addRow(std::string &rows, std::string_view row) { // to a list as it travels; an empty one is none
    if (!row.empty())
        (rows += rows.empty() ? "" : "#") += row;
}

db_ply_info newProfile(const Call &call); // what a new player begins with

extern const AnswerRows kConfigurationCalls, kAccountCalls, kMailCalls, kMatchCalls, kMissionCalls, kRecordCalls, kShopCalls,
    kHandCalls, kTournamentCalls, kSpecialEventCalls, kRoomCalls, kReportCalls;
