// Whole stories of players: what they own adds up, and the server tells each of them the same after a restart and on every device, whatever other
// players do.
#include "tests/game_server/in_process_server.h"

#include "data/records/mail.h"
#include "table/record/battle_data.h"
#include "tests/support/won_match.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

// A server on Monday, 11 May, when a tournament with a fee and a special event are running. Both need a code.
struct BusyServer : InProcessServer {
    BusyServer() : InProcessServer(kWithDeveloperCalls) {
        setTime("2026/05/11 12:00");
        InProcessClient visitor(*this, "Visitor");
        tournament = visitor.findTournament(kLanternNight);
        specialEvent = firstId(visitor.call(F::GetSpecialEventDetail));
        specialMatch = kSpecialEventMatch + "#" + specialEvent;
    }
    InProcessClient::TournamentInList tournament;
    std::string specialEvent, specialMatch;
};

void collectMails(InProcessClient &client) {
    for (const auto &mail : client.fetchList<db_ply_mail>(F::GetMailList))
        client.call(F::ReceiveGift_AllMails, std::to_string(mail->MAL_ID));
}

struct Balance {
    int coins = 0, gold = 0, advice = 0;
    bool operator==(const Balance &) const = default;
    friend void PrintTo(const Balance &balance, std::ostream *out) { *out << balance.coins << " coins, " << balance.gold << " gold, " << balance.advice << " advice items"; }
};

// What a player does, and how it changes the balance on the first and on the second day.
struct Deed {
    const char *what;
    std::function<void(InProcessClient &)> act;
    Balance firstDay, secondDay;
};

// The amounts are those of assets/server. On the second day, the player uses another device, and the server has been restarted.
TEST(PlayerStory, EveryCoinOfTwoDaysIsAccountedFor) {
    BusyServer server;
    InProcessClient ann(server, "Ann");
    const std::string canton = inVariant(MJ_TYPE::CANTON, kFreeMatch);
    const Deed deeds[] = {
        {"collects free coins", [](auto &device) { device.call(F::ClaimDailyFreeCoin); }, {50}, {50}},
        {"wins a free match", [&](auto &device) { device.play(canton); }, {50}, {50}},
        {"comes second in a free match", [&](auto &device) { device.play(canton, 100, 2); }, {}, {}},
        {"opens the mail after the first match", collectMails, {500, 0, 10}, {}},
        {"buys the first evening pack, which is sold once",
         [](auto &device) {
             device.call(F::GetExtraShopItemTable);
             device.call(F::BuyShopItem, "103#0");
         },
         {-300, 5, 25},
         {}},
        {"reaches a higher level", [&](auto &device) { raiseLevel(server, device, MJ_TYPE::Korvane); }, {}, {}},
        {"begins an advanced match", [](auto &device) { device.call(F::PlayGame_Single, kAdvancedMatch); }, {-250}, {-250}},
        {"watches a video", [](auto &device) { device.call(F::PlaySingle_Look_Reward_Video_Free_Coin); }, {50}, {50}},
        {"wins after two suggested moves",
         [](auto &device) {
             MatchResultMessage result = wonMatch(kAdvancedMatch, 100);
             result.moveAdviceUsed = 2;
             device.call(F::PlayFinish_Single, result.text());
         },
         {300, 0, -2},
         {300, 0, -2}},
        {"leaves a season match",
         [](auto &device) {
             device.call(F::PlayGame_Single, kSeasonMatch);
             device.call(F::PlayFinish_Single, abandonedMatch(kSeasonMatch));
         },
         {-250},
         {-250}},
        {"buys 5 advice items", [](auto &device) { device.call(F::BuyShopItem, "101#0"); }, {-200, 0, 5}, {-200, 0, 5}},
        {"redeems a gift code",
         [](auto &device) {
             device.call(F::SerialCode, "KM#01#1#KM011GOODEVENING");
             collectMails(device);
         },
         {888, 0, 8},
         {}},
        {"is rewarded for reaching level 10, an achievement with the number 203",
         [](auto &device) { device.call(F::ReceiveMissionReward, "2#" + device.call(F::UpdateMissionProgress, "2#203#1")); },
         {1000, 20},
         {}},
        {"buys coins for gold", [](auto &device) { device.call(F::BuyShopItem, "104#0"); }, {128, -8}, {128, -8}},
        {"plays twice at the table of a tournament",
         [&](auto &device) {
             device.call(F::CheckNameTourment_EnterCode, server.tournament.id + "#LANTERN");
             device.openTournamentList();
             for (int match = 0; match < 2; ++match)
                 EXPECT_EQ(device.play(server.tournament.match), "");
         },
         {-500},
         {-500}},
        {"plays in the special event",
         [&](auto &device) {
             device.call(F::CheckSpecialEventPlayerInvateCode, server.specialEvent + "#TEAHOUSE");
             EXPECT_EQ(device.play(server.specialMatch), "");
         },
         {},
         {}},
    };
    InProcessClient tablet = ann.secondDevice();
    for (InProcessClient *device : {&ann, &tablet}) {
        for (const Deed &deed : deeds) {
            const auto balance = [&] {
                const db_ply_info profile = device->profile();
                return Balance{profile.Coin, profile.FreeGold, profile.Advice01};
            };
            const Balance before = balance();
            deed.act(*device);
            const Balance after = balance();
            EXPECT_EQ((Balance{after.coins - before.coins, after.gold - before.gold, after.advice - before.advice}), device == &ann ? deed.firstDay : deed.secondDay)
                << "Ann " << deed.what << (device == &ann ? "" : " again");
        }
        server.wait(std::chrono::days(1));
        server.restart();
    }
}

// Returns a winning hand in this variant, and what a ranking of hands needs to know about it.
std::string winningHand(const InProcessClient &winner, MJ_TYPE variant) {
    BattleDataInfo match = createWonMatch(isTaiwanese(variant) ? kTaiwaneseHand : k30FanHand.tiles, winner.id, variant);
    match.players[0].Name = winner.name;
    return fieldText(variant) + "#" + winner.hexName() + "#99#1#" + BattleData::encode(match); // name, fan and pattern are not used
}

// Plays eight season matches, after which the player is ranked. In Zung Jung, that takes sixteen. Also wins a remarkable hand.
void playSeason(InProcessServer &server, InProcessClient &client, MJ_TYPE variant) {
    raiseLevel(server, client, variant);
    for (int match = 0; match < (variant == MJ_TYPE::ZUNGJUNG ? 16 : 8); ++match)
        EXPECT_EQ(client.play(inVariant(variant, kSeasonMatch)), "");
    EXPECT_EQ(client.call(F::Insert_Fan_Temp_Rank_Record, winningHand(client, variant)), "") << toText(variant);
}

using Replies = std::map<std::string, std::string>; // by call and payload

void addReplies(Replies &replies, InProcessClient &client, std::initializer_list<F> calls, const std::string &payload = {}) {
    for (const F func : calls)
        replies[fieldText(func) + " " + payload] = client.call(func, payload);
}

// Returns what the server tells about matches, scores and hands in this variant.
Replies repliesAbout(InProcessClient &client, MJ_TYPE variant) {
    Replies replies;
    addReplies(replies, client, {F::GetRecord, F::GetFan, F::GetScore, F::GetLeaderboard_Exp_With_MjType, F::GetLeaderboard_Exp_With_MjType_Self}, modeAndVariant(variant));
    addReplies(replies, client, {F::GetLeaderboard_Score, F::GetLeaderboard_Score_Self}, modeAndVariant(variant));
    addReplies(replies, client, {F::Get_Fan_Rank_Record, F::Get_Fan_Recent_Rank_Record}, "1#" + fieldText(variant)); // the hands of today
    return replies;
}

TEST(PlayerStory, PlayingInOneVariantChangesNothingInTheOthers) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    for (const MJ_TYPE played : kSeasonVariants) {
        std::map<MJ_TYPE, Replies> before;
        for (const MJ_TYPE variant : kSeasonVariants)
            before[variant] = repliesAbout(ann, variant);
        playSeason(server, ann, played);
        for (const MJ_TYPE variant : kSeasonVariants)
            for (const auto &[call, reply] : repliesAbout(ann, variant))
                EXPECT_EQ(reply == before[variant][call], variant != played) << "call " << call << " after matches in " << toText(played) << ": " << reply;
    }
}

// Returns everything that the server tells a player about the own account.
Replies repliesAboutAccount(BusyServer &server, InProcessClient &client) {
    Replies replies;
    addReplies(replies, client, {F::GetRecordList, F::GetFanList, F::GetScoreList, F::GetLeaderboard_Exp_Self});
    addReplies(replies, client, {F::GetLeaderboard_Score_Self}, modeAndVariant(MJ_TYPE::Korvane));
    addReplies(replies, client, {F::GetFreeGiftStatus, F::GetMailList, F::GetShopItemQuotaList, F::GetConditionShopItem, F::GetTransferCode});
    for (const char *type : {"1", "2"}) // daily missions and achievements
        addReplies(replies, client, {F::GetMissionProgress}, type);
    addReplies(replies, client, {F::GetNameTourment_Score, F::GetNameTourment_Rank_Self, F::CheckNameTourment_CheckPlayerCodeState}, server.tournament.id);
    addReplies(replies, client, {F::GetSpecialEventPlayerPlayRecord, F::GetSpecialEventPlayerRankRecord}, server.specialEvent);
    db_ply_info profile = client.profile();
    profile.Password = profile.Session = ""; // differ on each device
    replies["profile"] = profile.ToNetString();
    return replies;
}

// Leaves a trace in every part of the account.
void useEverything(BusyServer &server, InProcessClient &client) {
    client.call(F::GetExtraShopItemTable);             // begins a personal offer
    client.call(F::BonusItemGrant, client.id + "#10"); // gold
    playSeason(server, client, MJ_TYPE::Korvane);
    client.call(F::CheckNameTourment_EnterCode, server.tournament.id + "#LANTERN");
    client.call(F::CheckSpecialEventPlayerInvateCode, server.specialEvent + "#TEAHOUSE");
    for (const std::string &match : {inVariant(MJ_TYPE::TAIWAN, kFreeMatch), server.tournament.match, server.specialMatch})
        EXPECT_EQ(client.play(match), "") << match;
    const std::pair<F, std::string> kOtherCalls[] = {
        {F::ClaimDailyFreeCoin, ""},
        {F::BuyShopItem, "104#0"},             // costs gold
        {F::UpdateMissionProgress, "2#221#3"}, // an achievement
        {F::ChageDailyMission, firstId(client.call(F::GetMissionProgress, "1"))},
        {F::NewTransferCode, ""},
        {F::SerialCode, "KM#01#1#KM011GOODEVENING"},
        {F::Update_Look_News, ""},
        {F::SetPassword, "Tea4Four"},
    };
    for (const auto &[func, payload] : kOtherCalls)
        EXPECT_FALSE(client.call(func, payload).starts_with("error")) << fieldText(func);
}

TEST(PlayerStory, TheServerTellsTheSameAfterARestartAndOnAnotherDevice) {
    BusyServer server;
    InProcessClient ann(server, "Ann"), tablet = ann.secondDevice();
    const Replies newPlayer = repliesAboutAccount(server, ann);
    useEverything(server, ann);
    const Replies replies = repliesAboutAccount(server, ann);
    for (const auto &[call, reply] : replies)
        EXPECT_NE(reply, newPlayer.at(call)) << call << ": useEverything() should change every reply";
    EXPECT_EQ(repliesAboutAccount(server, tablet), replies);
    server.restart();
    EXPECT_EQ(repliesAboutAccount(server, ann), replies);
}

// Of equal results, the earlier one ranks higher. So even Ann's places stay the same when Bob does what she has done.
TEST(PlayerStory, WhatOnePlayerDoesChangesNothingForAnother) {
    BusyServer server;
    InProcessClient ann(server, "Ann"), bob(server, "Bob");
    useEverything(server, ann);
    const Replies replies = repliesAboutAccount(server, ann);
    server.wait(std::chrono::minutes(1));
    useEverything(server, bob);
    EXPECT_EQ(repliesAboutAccount(server, ann), replies);
}

} // namespace
