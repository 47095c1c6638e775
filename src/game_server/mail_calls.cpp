// The mailbox.
#include "data/records/mail.h"
#include "game_server/mails.h"
#include "game_server/records.h"

#include <algorithm>

void sendMail(Call &call, std::int32_t player, MailType type, std::string rewards, const std::vector<std::string> &parameters) {
    const auto number = static_cast<std::int32_t>(type);
    const auto shape = call.content.mails.find(number);
    if (shape == call.content.mails.end())
        return;
    std::string filled;
    for (const std::string &parameter : parameters)
        (filled += filled.empty() ? "" : "%") += StringExtension::UTF8Encode(parameter);
    call.database.change("INSERT INTO mail (player, type, title, content, rewards, sent, expiry) VALUES (?, ?, '', ?, ?, ?, ?)",
                         player, number, filled, rewards.empty() ? shape->second.rewards : rewards, call.now.ToString(),
                         (call.now + std::chrono::days(shape->second.days)).ToString());
}

namespace {

// Expired mails go, and above the mailbox's limit the oldest ones that hold nothing any more.
void tidy(Call &call) {
    call.database.change("DELETE FROM mail WHERE player = ? AND expiry <= ?", call.id(), call.now.ToString());
    const std::int64_t surplus =
        call.database.number("SELECT count(*) FROM mail WHERE player = ?", 0, call.id()) - call.content.game.Mail_Limit;
    if (surplus > 0)
        call.database.change(
            "DELETE FROM mail WHERE id IN (SELECT id FROM mail WHERE player = ? AND (rewards = '' OR stage >= ?) ORDER BY id LIMIT ?)",
            call.id(), db_ply_mail::Received, surplus);
}

Answer mailList(Call &call) {
    tidy(call);
    return call.database.rows(
        "SELECT id, player, 0, type, title, content, rewards, sent, expiry, stage FROM mail WHERE player = ? ORDER BY id DESC",
        call.id());
}

// How many of the named mails there were: a client that knows others reloads its list.
template <auto change>
Answer forEachMail(Call &call) {
    int count = 0;
    for (const std::int32_t id : call.ids())
        count += change(call, id);
    return std::to_string(count);
}

int markRead(Call &call, std::int32_t id) {
    return call.database.change("UPDATE mail SET stage = max(stage, 1) WHERE id = ? AND player = ?", id, call.id());
}

int remove(Call &call, std::int32_t id) {
    return call.database.change("DELETE FROM mail WHERE id = ? AND player = ?", id, call.id());
}

Answer receive(Call &call) {
    for (const std::int32_t id : call.ids()) {
        const std::string rewards =
            call.database.rows("SELECT rewards FROM mail WHERE id = ? AND player = ? AND stage < ?", id, call.id(), db_ply_mail::Received);
        if (call.database.change("UPDATE mail SET stage = ?1 WHERE id = ?2 AND player = ?3 AND stage < ?1", db_ply_mail::Received, id,
                                 call.id()))
            giveRewards(call, rewards);
    }
    call.player.save();
    return "";
}

constexpr AnswerRow kRows[] = {
    {APIRequestFunc::GetMailList, Who::Reads, mailList},
    {APIRequestFunc::ReadMails, Who::Books, forEachMail<markRead>},
    {APIRequestFunc::DeleteMails, Who::Books, forEachMail<remove>},
    {APIRequestFunc::DeleteAllMails, Who::Books, forEachMail<remove>},
    {APIRequestFunc::ReceiveGift_SingleMail, Who::Books, receive},
    {APIRequestFunc::ReceiveGift_AllMails, Who::Books, receive},
};

} // namespace

const AnswerRows kMailCalls = kRows;
