#include "game_server/dispatcher.h"

#include "base/clock.h"
#include "base/log.h"
#include "foundation/core/string_extension.h"
#include "game_server/sockets.h"

#include <algorithm>

namespace {

constexpr std::size_t kLongest = 4096;

bool mayBeLong(APIRequestFunc func) {
    return func == APIRequestFunc::Send_Bug_Report || func == APIRequestFunc::Insert_Fan_Temp_Rank_Record ||
           func == APIRequestFunc::Insert_Pattern_King_Rank_Record;
}

// The last bytes of a disk that many players share are kept for those who have an account: new accounts, reports and hands,
// which stay on it for good, are refused then. A game's own server has no other players and takes them all the same.
constexpr std::uint64_t kLastRoom = 50'000'000;

bool staysForGood(APIRequestFunc func) { return mayBeLong(func) || func == APIRequestFunc::CreatePlayer; }

} // namespace

Call::Call(const ServerState &room, const Arrival &arrival)
    : ServerState(room),
      arrival(arrival),
      request(arrival.request),
      fields(StringExtension::split(request.payload, "#")) {}

std::vector<std::int32_t> Call::ids() const {
    return request.payload.empty() ? std::vector<std::int32_t>()
                                   : StringExtension::ToIntList(request.payload, {","}, -1, SplitOptions::RemoveEmptyEntries);
}

Tries::Counts Call::guesses(const std::string &secrets) const {
    Tries::Counts counts{{secrets + " from " + householdOf(arrival.from), Tries::kOfHousehold}};
    if (id() > 0)
        counts.push_back({secrets + " of " + std::to_string(id())});
    return counts;
}

Dispatcher::Dispatcher(ServerState room) : room_(room) {
    for (const AnswerRows &rows : {kConfigurationCalls, kAccountCalls, kMailCalls, kMatchCalls, kMissionCalls, kRecordCalls,
                                   kShopCalls, kHandCalls, kTournamentCalls, kSpecialEventCalls, kRoomCalls, kReportCalls})
        for (const AnswerRow &row : rows)
            rows_.emplace(row.func, row);
    room_.database.change("INSERT OR IGNORE INTO secret (name, value) VALUES ('salt', ?)", secretText(32));
    salt_ = room_.database.find("SELECT value FROM secret WHERE name = 'salt'").text(0);
}

std::optional<Arrival> Dispatcher::read(std::string_view text) const {
    auto request = ApiRequest::read(text);
    if (!request || (text.size() > kLongest && !mayBeLong(request->func)))
        return std::nullopt;
    return Arrival{std::move(*request), digestOf(text), {}, {}, {}};
}

std::optional<ChosenPassword> Dispatcher::chosenPassword(const Arrival &arrival) {
    const auto row = rows_.find(arrival.request.func);
    if (row == rows_.end() || !row->second.password)
        return std::nullopt;
    try {
        const Transaction looksOnly(room_.database);
        Call call(room_, arrival);
        const bool isKnown =
            row->second.who == Who::Anyone || signIn(call, digestOf(call.request.password)) == APIError::NoError;
        return isKnown ? row->second.password(call) : std::nullopt;
    } catch (const DatabaseError &error) {
        Log::error(error.what());
        return std::nullopt;
    }
}

std::vector<std::string> Dispatcher::answer(const std::vector<Arrival> &arrivals, std::int64_t until) {
    if (arrivals.empty())
        return {};
    try {
        Transaction together(room_.database);
        std::vector<std::string> answers;
        do
            answers.push_back(replyTo(arrivals[answers.size()]));
        while (answers.size() < arrivals.size() && Clock::current().steadyNanoseconds() < until);
        together.keep();
        return answers;
    } catch (const DatabaseError &error) {
        Log::error(error.what());
    }
    // One request that the database cannot take must not cost the others theirs.
    std::vector<std::string> answers(arrivals.size());
    for (std::size_t i = 0; arrivals.size() > 1 && i < arrivals.size(); ++i)
        answers[i] = answer(std::vector{arrivals[i]}).front();
    return answers;
}

std::string Dispatcher::replyTo(const Arrival &arrival) {
    const Answer answer = answerOne(arrival);
    const APIRequestFunc func = arrival.request.func;
    return answer.error == APIError::NoError ? APIString::SuccessResponse(func, answer.payload)
                                             : APIString::ErrorResponse(func, answer.error, answer.payload);
}

std::string Dispatcher::answer(std::string_view text, std::string from) {
    auto arrival = read(text);
    if (!arrival)
        return {};
    arrival->from = std::move(from);
    arrival->reached = "127.0.0.1";
    if (const auto chosen = chosenPassword(*arrival))
        arrival->stretched = stretched(*chosen, salt_);
    return answer(std::vector{std::move(*arrival)}).front();
}

Answer Dispatcher::answerOne(const Arrival &arrival) {
    const auto row = rows_.find(arrival.request.func);
    if (row == rows_.end() || (row->second.who == Who::Developers && !room_.isForDevelopers))
        return APIError::FuncNotReady;
    if (!room_.trustsAccounts && staysForGood(arrival.request.func) && room_.database.bytesFree() < kLastRoom) {
        Log::error("the disk is nearly full: new accounts, reports and hands are refused");
        return kRefused;
    }
    Call call(room_, arrival);
    if (row->second.who != Who::Anyone)
        return answerPlayer(row->second, call);
    Attempt attempt(room_.database);
    Answer answer = row->second.answer(call);
    if (answer.error == APIError::NoError)
        attempt.keep();
    return answer;
}

// A server that serves its own device takes in a player whom it does not know: its own data may be lost, the device's is not.
bool Dispatcher::takeIn(Call &call, const std::string &device) {
    constexpr std::int32_t kHighestId = 1'000'000'000;
    const std::int32_t id = call.request.playerId;
    if (!call.trustsAccounts || id <= 0 || id > kHighestId || call.request.password.empty())
        return false;
    call.player.profile = newProfile(call);
    call.player.profile.PLY_ID = id;
    call.player.create(HexName::of("P-" + std::to_string(id)), "");
    call.database.change("INSERT INTO device (player, password) VALUES (?, ?)", id, device);
    return true;
}

APIError Dispatcher::signIn(Call &call, const std::string &device) {
    if (!call.player.load(call.request.playerId) && !takeIn(call, device))
        return APIError::WrongPlayerId;
    const Row known = call.database.find("SELECT request FROM device WHERE player = ? AND password = ?", call.id(), device);
    if (!known)
        return APIError::WrongPassword;
    call.isRepeated = known.text(0) == call.arrival.digest;
    return APIError::NoError;
}

Answer Dispatcher::answerPlayer(const AnswerRow &row, Call &call) {
    const std::string device = digestOf(call.request.password);
    if (const APIError refusal = signIn(call, device); refusal != APIError::NoError)
        return refusal;
    Answer answer = row.who == Who::Reads ? row.answer(call) : book(row, call, device);
    // Whatever else a device asks ends the chance to repeat its last booking.
    if (!call.isRepeated && (row.who == Who::Reads || answer.error != APIError::NoError))
        call.database.change("UPDATE device SET request = '', answer = '' WHERE player = ? AND password = ? AND request <> ''",
                             call.id(), device);
    return answer;
}

Answer Dispatcher::book(const AnswerRow &row, Call &call, const std::string &device) {
    const bool isKept = row.who != Who::SignsIn;
    if (call.isRepeated && isKept)
        return call.database.find("SELECT answer FROM device WHERE player = ? AND password = ?", call.id(), device).text(0);
    Attempt attempt(call.database);
    Answer answer = row.answer(call);
    if (answer.error != APIError::NoError) {
        if (answer.keepsChanges)
            attempt.keep();
        return answer;
    }
    call.database.change("UPDATE device SET request = ?, answer = ? WHERE player = ? AND password = ?", call.arrival.digest,
                         isKept ? answer.payload : "", call.id(), device);
    attempt.keep();
    return answer;
}
