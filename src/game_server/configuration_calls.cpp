// What the game asks before anybody has signed in, and the texts that it keeps a copy of.
#include "game_server/call.h"
#include "game_server/rooms.h"

namespace {

Answer serverLine(Call &call) {
    Config_Server told = call.content.server;
    told.ServerIPAddress = call.arrival.reached;
    told.ServerPortStart = call.rooms.firstPort();
    told.ServerPortRange = call.rooms.portRange();
    // Without pages of the operator's the game keeps its own.
    const auto &[english, chinese] = std::pair(call.content.pageEnglish, call.content.pageChinese);
    return told.ToNetString() + (english.empty() ? "" : "," + english + "," + chinese);
}

Answer switches(Call &call) {
    Config_FuncOnOff told = call.content.switches;
    told.Facebook = told.Facebook && call.trustsAccounts; // no button leads to a link that is refused
    return told.ToNetString();
}

// The rows that are newer than those of the client, and how many there are in all: a client whose copy has gaps sees it
// by the number. One whose newest row is not there has an old one, or one from before a backup was restored: it gets all.
Answer newTexts(Call &call) {
    const std::int32_t kind = static_cast<std::int32_t>(call.request.func), newest = call.number(0), language = call.number(1, 0);
    const std::string rows = call.database.rows(
        "SELECT id, key, language, text FROM content_text WHERE kind = ?1 AND language = ?2 AND (id > ?3 OR NOT EXISTS "
        "(SELECT 1 FROM content_text WHERE id = ?3 AND kind = ?1 AND language = ?2)) ORDER BY id",
        kind, language, newest);
    const std::int64_t count =
        call.database.number("SELECT count(*) FROM content_text WHERE kind = ? AND language = ?", 0, kind, language);
    return rows + "$" + std::to_string(count);
}

constexpr AnswerRow kRows[] = {
    {APIRequestFunc::Get_Config_Server, Who::Anyone, serverLine},
    {APIRequestFunc::Get_Config_FuncOnOff, Who::Anyone, switches},
    {APIRequestFunc::Get_Config_Game, Who::Anyone, [](Call &call) -> Answer { return call.content.game.ToNetString(); }},
    {APIRequestFunc::Check_Ip, Who::Anyone, [](Call &call) -> Answer { return call.content.country; }},
    {APIRequestFunc::GetUpdateURL, Who::Anyone, [](Call &call) -> Answer { return call.content.server.AndroidUrl; }},
    {APIRequestFunc::GetMailTemplateList, Who::Reads, newTexts},
    {APIRequestFunc::GetMissionText, Who::Reads, newTexts},
    {APIRequestFunc::GetShopItemText, Who::Reads, newTexts},
    {APIRequestFunc::GetEventText, Who::Reads, newTexts},
};

} // namespace

const AnswerRows kConfigurationCalls = kRows;
