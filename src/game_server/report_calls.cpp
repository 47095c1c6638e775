// Reports of players about matches that went wrong, and what only developers may ask.
#include "base/log.h"
#include "base/utf8.h"
#include "data/records/fan_records.h"
#include "game_server/records.h"

#include <algorithm>

namespace {

constexpr int kKept = 1000, kKeptOfEach = 10;

// The first signs of it, on one line.
std::string logged(std::string_view text) {
    constexpr int kMost = 200;
    std::string line;
    for (int i = 0; i < kMost && !text.empty(); ++i) {
        const char32_t sign = nextCharacter(text);
        appendCharacter(line, sign < U' ' || sign == 127 ? U' ' : sign);
    }
    return line;
}

Answer report(Call &call) {
    const std::string text = StringExtension::UTF8Decode(call.text(1));
    call.database.change("INSERT INTO report (player, time, variant, level, text, record) VALUES (?, ?, ?, ?, ?, ?)", call.id(),
                         call.now.ToString(), call.kind<MJ_TYPE>(2), call.number(3), text, call.text(0));
    const std::string number = std::to_string(call.database.newestId());
    call.database.change("DELETE FROM report WHERE id IN (SELECT id FROM report WHERE player = ? ORDER BY id DESC LIMIT -1 OFFSET ?)",
                         call.id(), kKeptOfEach);
    call.database.change("DELETE FROM report WHERE id IN (SELECT id FROM report ORDER BY id DESC LIMIT -1 OFFSET ?)", kKept);
    Log::info("report " + number + " of player " + std::to_string(call.id()) + ": " + logged(text));
    return number;
}

Answer reported(Call &call) {
    const Row row = call.database.find("SELECT record FROM report WHERE id = ?", call.number(0));
    return row ? row.text(0) : std::string();
}

Answer grant(Call &call) {
    Account target(call.database);
    if (!target.load(call.number(0)))
        return APIError::WrongPlayerId;
    target.profile.AddAmount_Gold(false, call.number(1, 0));
    target.save();
    return "";
}

// A mail with texts of its own: title, content, rewards, and how many days it can be opened.
Answer mailToSelf(Call &call) {
    constexpr int kNoTemplate = -1, kMostDays = 3650;
    call.database.change("INSERT INTO mail (player, type, title, content, rewards, sent, expiry) VALUES (?, ?, ?, ?, ?, ?, ?)",
                         call.id(), kNoTemplate, StringExtension::UTF8Encode(call.text(0)), StringExtension::UTF8Encode(call.text(1)),
                         call.text(2), call.now.ToString(),
                         (call.now + std::chrono::days(std::clamp(call.number(3, 0), 0, kMostDays))).ToString());
    return "";
}

// Made-up statistics take the place of the player's own.
Answer addRecord(Call &call) {
    db_ply_record record;
    if (!record.SetFromUpload(call.request.payload))
        return APIError::WrongArguments;
    record.PLY_ID = call.id();
    savePlayRecord(call, record);
    return "";
}

Answer addPattern(Call &call) {
    const auto fields = StringExtension::split(call.request.payload, db_ply_fanlist::S);
    if (fields.size() < 3)
        return APIError::WrongArguments;
    call.database.change(
        "INSERT INTO pattern (player, variant, pattern, wins) VALUES (?, ?, ?, 1) ON CONFLICT DO UPDATE SET wins = wins + 1",
        call.id(), StringExtension::ToInt32(fields[1], 0), StringExtension::ToInt32(fields[2], 0));
    return "";
}

constexpr AnswerRow kRows[] = {
    {APIRequestFunc::Send_Bug_Report, Who::Books, report},
    {APIRequestFunc::Get_Bug_Report, Who::Developers, reported},
    {APIRequestFunc::BonusItemGrant, Who::Developers, grant},
    {APIRequestFunc::Unknown, Who::Developers, [](Call &) -> Answer { return ""; }},
    {APIRequestFunc::SendMailToSelf, Who::Developers, mailToSelf},
    {APIRequestFunc::AddDummy_ply_record, Who::Developers, addRecord},
    {APIRequestFunc::AddDummy_fanlist, Who::Developers, addPattern},
};

} // namespace

const AnswerRows kReportCalls = kRows;
