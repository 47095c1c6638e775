// Making an account, signing in, and the ways to bring it to another device.
#include "base/utf8.h"
#include "data/records/events.h"
#include "foundation/core/names.h"
#include "foundation/core/user_setting_save.h"
#include "game_server/booking.h"
#include "game_server/mails.h"
#include "game_server/seasons.h"
#include "game_server/sockets.h"

#include <algorithm>

db_ply_info newProfile(const Call &call) {
    const Config_Game &game = call.content.game;
    db_ply_info profile;
    profile.RegisterDate = profile.LastLoginDate = call.now.ToString();
    profile.FreeGold = game.Default_Gold;
    profile.Coin = game.Default_Coin;
    profile.Advice01 = game.Default_Advice01;
    profile.Advice02 = game.Default_Advice02;
    profile.Advice03 = game.Default_Advice03;
    profile.Advice04 = game.Default_Advice04;
    profile.Advice05 = game.Default_Advice05;
    profile.SetPlaying_Game_None();
    profile.LastLogin_version = call.request.version;
    return profile;
}

namespace {

// --- Names

bool isNameSign(char32_t sign) {
    return (sign >= U'0' && sign <= U'9') || (sign >= U'a' && sign <= U'z') || (sign >= U'A' && sign <= U'Z') ||
           (sign >= 0x4E00 && sign <= 0x9FFF);
}

bool isName(std::string_view name) {
    constexpr int kLongest = 8;
    int length = 0;
    for (std::string_view rest = name; !rest.empty(); ++length)
        if (!isNameSign(nextCharacter(rest)))
            return false;
    return length >= 1 && length <= kLongest && !(IllegalNameFilter::Share && IllegalNameFilter::Share->ContainsIllegal(name));
}

// An account whose answer was lost is never used; the same request again may have its name.
void freeName(Call &call, const HexName &name) {
    Account lost(call.database);
    if (!lost.load(call.database.integer("SELECT id FROM player WHERE name = ? AND origin = ?", 0, name.sent(), call.arrival.digest)))
        return;
    lost.profile.Name = HexName::of(lost.profile.GetUTF8NameToStr() + "-" + std::to_string(lost.id())); // nobody can choose such a name
    call.database.change("UPDATE player SET name = ?, origin = '' WHERE id = ?", lost.profile.Name.sent(), lost.id());
    lost.save();
}

// --- Signing in

// Changes with the addresses of the news.
std::int32_t newestNews(Call &call) {
    return call.database.integer("SELECT max(id) FROM content_text WHERE kind = ?", 0, APIRequestFunc::Update_Look_News);
}

std::string signedIn(Call &call, std::string password) {
    tellMatch(call, digestOf(password));
    // The books keep which news the player saw last; the game is told whether they are the newest.
    std::int32_t &looked = call.player.profile.Look_News_Notification;
    looked = looked == newestNews(call);
    return call.player.signedIn(std::move(password));
}

void countLogin(db_ply_info &profile, DateTime now) {
    const std::int64_t days =
        (now.date() - DateTime::read(profile.LastLoginDate).value_or(DateTime()).date()) / std::chrono::days(1);
    const bool isFirst = profile.TotalLogin == 0;
    profile.TodayLoginCount = days == 0 ? profile.TodayLoginCount + 1 : 1;
    if (days != 0 || isFirst) {
        profile.ConsecutiveLogin = days == 1 || isFirst ? profile.ConsecutiveLogin + 1 : 1;
        profile.MissionChange = 0;
    }
    addWrapping(profile.TotalLogin, 1);
    profile.LastLoginDate = now.ToString();
}

// By a household's devices; this machine's own may make any number.
Tries::Counts accountsMade(const Call &call) {
    constexpr int kMost = 200;
    if (isOwnAddress(call.arrival.from))
        return {};
    return {{"accounts made by " + householdOf(call.arrival.from), kMost, std::chrono::hours(1)}};
}

Answer createPlayer(Call &call) {
    const std::string typed = HexName::asSent(call.text(0)).plain();
    if (!isName(typed))
        return APIError::InvalidUserName;
    const Tries::Counts made = accountsMade(call);
    if (!call.tries.areOpen(made))
        return kRefused;
    HexName name = HexName::of(typed);
    freeName(call, name);
    if (call.database.number("SELECT 1 FROM player WHERE name = ?", 0, name.sent()))
        return APIError::UserNameAlreadyExists;
    call.player.profile = newProfile(call);
    call.player.create(std::move(name), call.arrival.digest);
    call.tries.add(made);
    return signedIn(call, call.player.newPassword());
}

// A transfer code has done its work once a device has signed in by it.
void endTransfer(Call &call) {
    if (!call.database.number("SELECT 1 FROM transferred WHERE player = ? AND password = ?", 0, call.id(), call.device()))
        return;
    call.database.change("DELETE FROM transfer WHERE player = ?", call.id());
    call.database.change("DELETE FROM transferred WHERE player = ?", call.id());
}

Answer login(Call &call) {
    call.database.change("UPDATE player SET origin = '' WHERE id = ? AND origin <> ''", call.id());
    endTransfer(call);
    if (!call.isRepeated) {
        countLogin(call.player.profile, call.now);
        call.player.save();
    }
    lookElsewhere(call);
    return signedIn(call, call.request.password);
}

// --- Coming back on another device

// For the account that was found, however its number was written.
Tries::Counts passwordTries(const Call &call) { return call.guesses("passwords"); }

std::string chosenPassword(Call &call) {
    return call.database.find("SELECT password FROM player WHERE id = ?", call.id()).text(0);
}

std::optional<ChosenPassword> typedPassword(Call &call) {
    const std::size_t end = call.request.payload.find('#');
    if (end == std::string::npos || !call.player.load(call.number(0)) || chosenPassword(call).empty() ||
        !call.tries.areOpen(passwordTries(call)))
        return std::nullopt;
    return ChosenPassword{call.request.payload.substr(end + 1), call.id()};
}

Answer recover(Call &call) {
    if (!call.player.load(call.number(0)))
        return APIError::WrongPlayerId;
    const std::string &typed = call.arrival.stretched;
    if (!call.tries.isRight(passwordTries(call), [&] { return !typed.empty() && typed == chosenPassword(call); }))
        return APIError::WrongPassword;
    return signedIn(call, call.player.newPassword());
}

Answer credentials(Call &call, std::int64_t id) {
    call.player.load(static_cast<std::int32_t>(id));
    return std::to_string(id) + "," + call.player.newPassword();
}

std::optional<ChosenPassword> newPassword(Call &call) {
    return call.request.payload.empty() ? std::nullopt : std::optional(ChosenPassword{call.request.payload, call.id()});
}

Answer setPassword(Call &call) {
    if (call.arrival.stretched.empty())
        return APIError::WrongPassword;
    call.database.change("UPDATE player SET password = ? WHERE id = ?", call.arrival.stretched, call.id());
    return "";
}

Answer profileOf(Call &call) {
    if (call.number(0) == call.id())
        return signedIn(call, call.request.password);
    Account other(call.database);
    if (!other.load(call.number(0)))
        return APIError::WrongPlayerId;
    db_ply_info told; // what rankings show, too
    told.PLY_ID = other.id();
    told.Name = other.profile.Name;
    return told.ToNetString();
}

// --- Accounts of other companies. Their ids are no secret, and we cannot ask those companies: only a server that serves
// its own device takes their word.

std::int64_t boundPlayer(Call &call) {
    return call.database.number("SELECT player FROM account WHERE kind = ? AND account = ?", 0, call.number(0), call.text(1));
}

Answer bind(Call &call) {
    if (!call.trustsAccounts)
        return APIError::WrongPlayerId; // nobody could sign in by it; the game tells that something went wrong
    const std::int64_t bound = boundPlayer(call);
    if ((bound && bound != call.id()) || call.text(1).empty())
        return APIError::AlreadyBinded;
    call.database.change("INSERT OR IGNORE INTO account (kind, account, player) VALUES (?, ?, ?)", call.number(0), call.text(1),
                         call.id());
    return "";
}

Answer signInByAccount(Call &call, Answer unbound) {
    const std::int64_t bound = call.trustsAccounts ? boundPlayer(call) : 0;
    return bound ? credentials(call, bound) : unbound;
}

// --- Transfer codes

constexpr std::size_t kCodeLength = 8;
constexpr std::chrono::days kCodeLasts{7};

// With the minute in which it runs out: a player reads it.
Answer transferCode(Call &call) {
    const std::string row =
        call.database.rows("SELECT code, substr(expiry, 1, 16) FROM transfer WHERE player = ? AND expiry > ?", call.id(), call.now.ToString());
    return row.empty() ? Answer(APIError::TransferCode_NotFoundOrExpired) : Answer(row);
}

Answer newTransferCode(Call &call) {
    call.database.change("INSERT OR REPLACE INTO transfer (player, code, expiry) VALUES (?, ?, ?)", call.id(), upperCase(secretText(kCodeLength)),
                         (call.now + kCodeLasts).ToString());
    call.database.change("DELETE FROM transferred WHERE player = ?", call.id()); // by the code before, which has run out
    return transferCode(call);
}

Answer useTransferCode(Call &call) {
    std::int64_t id = 0;
    const bool isRight = call.tries.isRight(call.guesses("transfer codes"), [&] {
        id = call.database.number("SELECT player FROM transfer WHERE code = ? AND expiry > ?", 0, upperCase(call.request.payload),
                                  call.now.ToString());
        return id != 0;
    });
    if (!isRight)
        return APIError::TransferCode_NotFoundOrExpired;
    // Sent again, since the answer was lost or somebody else had seen the code: only the newest password counts.
    call.database.change("DELETE FROM device WHERE player = ? AND password = (SELECT password FROM transferred WHERE player = ?)", id, id);
    call.player.load(static_cast<std::int32_t>(id));
    const std::string password = call.player.newPassword();
    call.database.change("INSERT OR REPLACE INTO transferred (player, password) VALUES (?, ?)", id, digestOf(password));
    return std::to_string(id) + "," + password;
}

// --- Gift codes: two characters, a batch from 01 to 99, a type from 1 to 3 and eleven characters, in one piece.

enum GiftKind { OncePerPlayer = 1, OnceAtAll = 2, OncePerBatch = 3 };

Answer refusedGift(Call &call, const GiftCode &gift, const std::string &code, const std::string &batch) {
    if (!gift.ends.empty() && gift.ends <= call.now.ToString())
        return APIError::SerialCodeOutofDate;
    if (call.database.number("SELECT 1 FROM gift_code WHERE code = ? AND player = ?", 0, code, call.id()) ||
        (gift.kind == OncePerBatch &&
         call.database.number("SELECT 1 FROM gift_code WHERE batch = ? AND player = ?", 0, batch, call.id())))
        return APIError::SerialCodePlayerAlreadyInput;
    if (gift.kind != OncePerPlayer && call.database.number("SELECT 1 FROM gift_code WHERE code = ?", 0, code))
        return APIError::SerialCodeAlreadyInput;
    return {APIError::NoError};
}

Answer redeem(Call &call) {
    const std::string code = upperCase(call.text(3)), batch = upperCase(call.text(0)) + call.text(1);
    const auto gift = call.content.giftCodes.find(code);
    if (!call.tries.isRight(call.guesses("gift codes"), [&] { return gift != call.content.giftCodes.end(); }))
        return APIError::SerialCodeInputError;
    if (Answer refusal = refusedGift(call, gift->second, code, batch); refusal.error != APIError::NoError)
        return refusal;
    call.database.change("INSERT INTO gift_code (code, player, batch) VALUES (?, ?, ?)", code, call.id(), batch);
    sendMail(call, call.id(), MailType::Gift, gift->second.rewards);
    return "";
}

// --- Small notes

template <auto change>
Answer noted(Call &call) {
    change(call.player.profile, call);
    call.player.save();
    return "";
}

Answer keepSetting(Call &call) {
    if (std::ranges::count(call.request.payload, ',') == std::ranges::count(UserSettingSave().ToNetString(), ','))
        call.database.change("UPDATE player SET setting = ? WHERE id = ?", call.request.payload, call.id());
    return "";
}

constexpr AnswerRow kRows[] = {
    {APIRequestFunc::CreatePlayer, Who::Anyone, createPlayer},
    {APIRequestFunc::Login, Who::SignsIn, login},
    {APIRequestFunc::Recover, Who::Anyone, recover, typedPassword},
    {APIRequestFunc::ReGenPassword, Who::SignsIn, [](Call &call) -> Answer { return call.player.newPassword(); }},
    {APIRequestFunc::BindSdkAc, Who::Books, bind},
    {APIRequestFunc::GetIdFromSdk, Who::Anyone, [](Call &call) { return signInByAccount(call, APIError::NoBindRecord); }},
    {APIRequestFunc::SetPassword, Who::Reads, setPassword, newPassword},
    {APIRequestFunc::Get_ply_info, Who::Reads, profileOf},
    {APIRequestFunc::PushSetting, Who::Reads, keepSetting},
    {APIRequestFunc::UpdateLastLoginVersion, Who::Reads,
     noted<[](db_ply_info &profile, Call &call) { profile.LastLogin_version = call.request.version; }>},
    {APIRequestFunc::LoginwithSdk, Who::Anyone, [](Call &call) { return signInByAccount(call, "-1"); }},
    {APIRequestFunc::GetTransferCode, Who::Reads, transferCode},
    {APIRequestFunc::NewTransferCode, Who::Books, newTransferCode},
    {APIRequestFunc::UseTransferCodeGetLogin, Who::Anyone, useTransferCode},
    {APIRequestFunc::SerialCode, Who::Books, redeem},
    {APIRequestFunc::Update_Look_News, Who::Reads,
     noted<[](db_ply_info &profile, Call &call) { profile.Look_News_Notification = newestNews(call); }>},
    {APIRequestFunc::Check_Connection, Who::Anyone, [](Call &call) -> Answer { return seasonRow(call, kSeasonType, 0); }},
};

} // namespace

const AnswerRows kAccountCalls = kRows;
