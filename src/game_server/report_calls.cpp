// Reports of players about matches that went wrong, and what only developers may ask.
#include "base/log.h"
#include "game_server/mails.h"
#include "game_server/records.h"

#include <algorithm>

namespace {

Answer report(Call &call) {
    std::string text = StringExtension::UTF8Decode(call.text(1));
    call.database.change("INSERT INTO report (player, time, variant, level, text, record) VALUES (?, ?, ?, ?, ?, ?)", call.id(),
                         call.now.ToString(), call.number(2), call.number(3), text, call.text(0));
    const std::string number = std::to_string(call.database.newestId());
    std::replace_if(
        text.begin(), text.end(), [](unsigned char sign) { return sign < ' ' || sign == 127; }, ' ');
    Log::info("report " + number + " of player " + std::to_string(call.id()) + ": " + text);
    return number;
}

Answer reported(Call &call) {
    const Row row = call.database.find("SELECT record FROM report WHERE id = ?", call.number(0));
    return row ? row.text(0) : std::string();
}

Answer grant(Call &call) {
    Player target(call.database);
    if (!target.load(call.number(0)))
        return APIError::WrongPlayerId;
    target.profile.AddAmount_Gold(false, call.number(1, 0));
    target.save();
    return "";
}

Answer addRecord(Call &call) {
    db_ply_record record = playRecord(call, call.number(0, 0), call.number(1, 0));
    record.Level += 1;
    savePlayRecord(call, record);
    return "";
}

Answer addPattern(Call &call) {
    call.database.change(
        "INSERT INTO pattern (player, variant, pattern, wins) VALUES (?, ?, ?, 1) ON CONFLICT DO UPDATE SET wins = wins + 1",
        call.id(), call.number(0, 0), call.number(1, 1));
    return "";
}

constexpr CallRow kRows[] = {
    {APIRequestFunc::Send_Bug_Report, Who::Books, report},
    {APIRequestFunc::Get_Bug_Report, Who::Developers, reported},
    {APIRequestFunc::BonusItemGrant, Who::Developers, grant},
    {APIRequestFunc::Unknown, Who::Developers, [](Call &) -> Answer { return ""; }},
    {APIRequestFunc::SendMailToSelf, Who::Developers,
     [](Call &call) -> Answer {
         sendMail(call, call.id(), MailType::Gift, call.request.payload);
         return "";
     }},
    {APIRequestFunc::AddDummy_ply_record, Who::Developers, addRecord},
    {APIRequestFunc::AddDummy_fanlist, Who::Developers, addPattern},
};

} // namespace

const CallRows kReportCalls = kRows;
