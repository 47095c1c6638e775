// The replies as the game reads them: it finds each field by its position, so neither the order nor the number of the fields may change.
#include "tests/game_server/in_process_server.h"

#include "data/records/fan_records.h"
#include "table/record/battle_data.h"
#include "tests/support/won_match.h"

#include <gtest/gtest.h>

namespace {

// Compares the first record of a reply with the expected fields, "NAME=VALUE; NAME=VALUE …". The value "?" stands for one that differs each time, such as a password or the time at
// which something was stored. The server only sends the values, with a separator between them.
void expectFields(InProcessClient &client, F func, const std::string &payload, const std::string &expected, const char *separator = ";") {
    const std::string reply = client.call(func, payload), record = reply.substr(0, reply.find_first_of("#$"));
    const auto values = StringExtension::split(record, separator), fields = StringExtension::split(expected, "; ");
    std::vector<std::string> received; // in the same form as the expected ones
    for (std::size_t i = 0; i < values.size(); ++i) {
        const std::string field = i < fields.size() ? fields[i] : "unexpected=", name = field.substr(0, field.find('=') + 1);
        const bool hasAnyValue = field == name + "?" && !values[i].empty() && values[i] != "0";
        received.push_back(hasAnyValue ? field : name + values[i]);
    }
    EXPECT_EQ(received, fields) << "call " << fieldText(func) << ": " << reply;
}

// Returns the fields for the scores of this many matches. The score of a match that has not been played is "x".
std::string scores(int count, const std::string &value) {
    std::string fields;
    for (int i = 0; i < count; ++i)
        fields += "score=" + value + "; ";
    return fields;
}

TEST(ServerReplies, ContainTheConfigurationOfTheOperator) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    expectFields(ann, F::Get_Config_Server, "",
                 "game=Game; newest version=2.00639; oldest version=0.00; iOS check=0; status=1; Android page=; iOS page=; address=127.0.0.1; first port=?; "
                 "ports=1; iOS version=0.00; English announcement=server/pages/announcement_en-US.html; Chinese announcement=server/pages/announcement_zh-TW.html",
                 ",");
    expectFields(ann, F::Get_Config_FuncOnOff, "",
                 "Flurry=0; Admob=0; Facebook=0; Vungle=0; transfer codes=1; news=1; ad after round 1=0; ad after round 2=0; ad after round 3=0; ad at the end=0", ",");
    expectFields(ann, F::Get_Config_Game, "",
                 "gold=0; coins=2000; suggested moves=50; suggested patterns=0; advice 3=0; advice 4=0; advice 5=0; " // of a new player
                 "mails=100; highest level=999; "
                 "free match fee=0; highest level=10; coins for place 1=50; place 2=0; place 3=0; place 4=0; "
                 "advanced match fee=250; lowest level=10; coins for place 1=300; place 2=0; place 3=0; place 4=0; "
                 "minutes between free coins=120; free coins per day=12; coins each time=50; ad=; ad=; ad=; ad=; ad=; ad=; "
                 "season match fee=250; lowest level=10; coins for place 1=300; place 2=0; place 3=0; place 4=0; ad=; ad=; "
                 "Chinese news=server/pages/news_zh-TW.html; English news=server/pages/news_en-US.html; download=; "
                 "tournaments=server/pages/tournaments_zh-TW.html; ad=; ad=; ad=; ad=; new ads since=",
                 ",");
    EXPECT_EQ(ann.call(F::Check_Ip), "HK") << "the country";
}

TEST(ServerReplies, DescribeTheAccount) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    expectFields(ann, F::Login, "",
                 "player=10001; password of the device=?; password of the player=; session=?; name=41-6E-6E; sex=0; server=0; "
                 "system=; model=; device=; created=2026/05/05 12:00:00; last sign-in=2026/05/05 12:00:00; sign-ins today=1; days in a row=1; all sign-ins=1; "
                 "without ads=0; has replaced a mission=0; VIP until=; bought gold=0; free gold=0; all bought gold=0; coins=2000; "
                 "suggested moves=50; suggested patterns=0; advice 3=0; advice 4=0; advice 5=0; variant of the match=-1; mode of the match=-1; type of the match=-1; "
                 "penalty=0; has read the news=0; version=2.00640; new hand in a ranking=0");
    expectFields(ann, F::GetFreeGiftStatus, "", "player=10001; next free coins=2026/05/05 12:00:00; today=0; in total=0");
    expectFields(ann, F::GetMissionProgress, "1", "id=1; mission=?; count=0; collected=0");
    expectFields(ann, F::NewTransferCode, "", "code=?; valid until=2026/05/12 12:00");
    ann.play(kFreeMatch);
    expectFields(ann, F::GetMailList, "",
                 "id=1; player=10001; sender=0; type=1; title=; parameters=; rewards=2,500@3,10; sent=2026/05/05 12:00:00; expires=2026/07/04 12:00:00; stage=0");
}

TEST(ServerReplies, DescribeMissionsAndTheShop) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    expectFields(ann, F::GetStaticMissionList, "",
                 "mission=101; type=1; what counts=10; chain=101; stage=0; variant=-2; patterns=-1; fan=-1; required count=2; rewards=2,150; text=");
    expectFields(ann, F::GetExtraShopItemTable, "",
                 "item=101; type=1; class=3; product=; name=5 tips; pays with=3; price=200; gives=4; amount=5; package=; conditions=; quota=-1; limited time=0; "
                 "start=2026/01/01 00:00:00; end=2050/01/01 00:00:00; order=1; enabled=1");
    expectFields(ann, F::GetConditionShopItem, "", "item=103; start=2026/05/05 12:00:00; end=2026/05/08 12:00:00; used=0");
    expectFields(ann, F::GetShopItemQuotaList, "", "item,purchases=103,0; item,purchases=104,0");
}

// The language 2 is English.
TEST(ServerReplies, ContainTheTextsOfTheOperator) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    expectFields(ann, F::GetMailTemplateList, "-1#2", "id=?; type of mail=1; language=2; title=?; content=?");
    expectFields(ann, F::GetMissionText, "-1#2", "id=?; type=2; what counts=?; not used=-1; language=2; text=?");
    expectFields(ann, F::GetShopItemText, "-1#2", "id=?; item=13; language=2; title=?; content=");
    expectFields(ann, F::GetEventText, "-1#2", "id=?; type of season=10; not used=-1; language=2; text=?");
}

TEST(ServerReplies, DescribeMatchesAndPatterns) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    const std::string match = inVariant(MJ_TYPE::TAIWAN, kFreeMatch), taiwan = modeAndVariant(MJ_TYPE::TAIWAN);
    MatchResultMessage result = wonMatch(match, 250);
    result.ron = 2;
    result.lose = 3;
    result.fans = {3, 5, 8};
    result.patterns = {4};
    ann.call(F::PlayGame_Single, match);
    ann.call(F::PlayFinish_Single, result.text());
    expectFields(ann, F::GetRecord, taiwan,
                 "player=10001; mode=0; variant=2; shown level=2; experience=100; matches=1; free matches=1; rounds=4; self-drawn wins=1; other wins=2; "
                 "wins of others that cost points=3; highest fan=8; all fan=16; highest points=250; all points=250; first places in a row=1; longest row=1; "
                 "first places=1; second places=0; third places=0; fourth places=0; latest places=00000001");
    expectFields(ann, F::GetFan, taiwan, "variant=2; pattern=4; wins=1");
    for (const F ranking : {F::GetLeaderboard_Exp, F::GetLeaderboard_Exp_With_MjType})
        expectFields(ann, ranking, taiwan, "player=10001; name=41-6E-6E; mode=0; variant=2; experience=100; time=?");
}

// In Zung Jung, there are the scores of sixteen matches and of up to four in the current block.
TEST(ServerReplies, DescribeSeasons) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    expectFields(ann, F::GetEventInfo, "", "id=?; type=10; start=2026/05/01 00:00:00; end=2026/06/01 00:00:00; month=35; setting=0"); // 35 stands for the digit 5
    for (const auto &[variant, matches] : {std::pair(MJ_TYPE::CANTON, 8), {MJ_TYPE::ZUNGJUNG, 1}}) {
        raiseLevel(server, ann, variant);
        for (int match = 0; match < matches; ++match)
            ann.play(inVariant(variant, kSeasonMatch), 7);
    }
    const std::string canton = modeAndVariant(MJ_TYPE::CANTON);
    for (const F score : {F::GetScore, F::GetScoreList})
        expectFields(ann, score, canton, "player=10001; mode=0; variant=1; " + scores(8, "7") + "best total=56; matches=8");
    expectFields(ann, F::GetLeaderboard_Score, canton, "player=10001; name=41-6E-6E; " + scores(8, "7") + "best total=56; matches=8; time=?");
    expectFields(ann, F::GetScore, modeAndVariant(MJ_TYPE::ZUNGJUNG),
                 "player=10001; mode=0; variant=3; " + scores(1, "7") + scores(15 + 4, "x") + "best total=x; matches=1");
}

TEST(ServerReplies, DescribeTournaments) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    const auto lanternNight = ann.findTournament(kLanternNight), fourInABoat = ann.findTournament(kFourInABoat);
    const std::string lantern = lanternNight.id, boat = fourInABoat.id;
    ann.call(F::CheckNameTourment_EnterCode, lantern + "#LANTERN");
    EXPECT_EQ(ann.play(lanternNight.match, 70), ""); // in CANTON, where the points are the score
    EXPECT_EQ(ann.play(fourInABoat.match, 7 * kPointsPerScore), "");
    expectFields(ann, F::GetNameTourment_EventInformation, "",
                 "event=" + lantern + "; mode=0; variant=1; names=?; currency and fee=2,500; start=2026/04/27 00:00:00; end=2026/05/11 00:00:00; needs a code=1; "
                                      "matches=-1; page=; tiles=-1; seconds=45; ads=0; show=1; speed=3; message=-1; groups=0; without a time limit=0");
    const std::string oneMatch = scores(1, "70") + scores(7, "x") + "total=70; matches=1";
    expectFields(ann, F::GetNameTourment_Score, lantern, "event=" + lantern + "; mode=0; variant=1; player=10001; " + oneMatch);
    expectFields(ann, F::GetNameTourment_Rank, lantern, "not used=0; event=" + lantern + "; variant=1; player=10001; name=41-6E-6E; " + oneMatch + "; time=?");
    const std::string group = "not used=0; event=" + boat + "; group=1; name=23-31; "; // the name "#1" in hexadecimal
    const std::string totals = "member 1=10001; total 1=7; member 2=0; total 2=0; member 3=0; total 3=0; member 4=0; total 4=0; total=7; time=?; ";
    const std::string names = "name 1=41-6E-6E; name 2=; name 3=; name 4=";
    for (const F call : {F::GetNameTourment_EventGroupScore, F::GetNameTourment_EventGroupRank})
        expectFields(ann, call, boat, group + totals + names);
}

TEST(ServerReplies, DescribeTheSpecialEvent) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    server.setTime("2026/05/11");
    const std::string event = firstId(ann.call(F::GetSpecialEventDetail));
    expectFields(ann, F::GetSpecialEventDetail, "",
                 "event=" + event + "; type=10; variant=0; matches and counted ones=40,4; start=2026/05/10 12:00:00; end=2026/05/25 00:00:00");
    ann.call(F::CheckSpecialEventPlayerInvateCode, event + "#TEAHOUSE");
    for (const int score : {10, 20, 30, 40, 5})
        EXPECT_EQ(ann.play(kSpecialEventMatch + "#" + event, score * kPointsPerScore), "");
    expectFields(ann, F::GetSpecialEventPlayerPlayRecord, event,
                 "event=" + event + "; player=10001; matches=5; not used=0; not used=0; not used=0; has entered the code=1");
    expectFields(ann, F::GetSpecialEventPlayerRankRecord, event,
                 "event=" + event + "; player=10001; not used=0; not used=0; matches=5; latest scores=20,30,40,5; best total=100");
    for (const F ranking : {F::GetSpecialEventRankRecord_Limit100, F::GetAllSpecialEventRankRecord_ForSelf})
        expectFields(ann, ranking, "", "not used=0; not used=0; name=41-6E-6E; best total=100");
    for (const F ranking : {F::GetSpecialEventRankGroupRecord_Limit100, F::GetAllSpecialEventRankGroupRecord_ForSelf})
        expectFields(ann, ranking, "", "not used=0; not used=0; name of the group=23-31; total=100");
}

// The hand is a straight (pattern 22) with 11 fan. Today's ranking in the variant Korvane is 1#0.
TEST(ServerReplies, DescribeWinningHands) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    const std::string replay = BattleData::encode(createWonMatch(k11FanHand.tiles, ann.id));
    EXPECT_EQ(ann.call(F::Insert_Fan_Temp_Rank_Record, "0#41-6E-6E#11#22#" + replay), "");
    expectFields(ann, F::Get_Fan_Rank_Record, "1#0", "place=1; player=10001; name=41-6E-6E; fan=11; pattern=22; time=?; not used=0");
    expectFields(ann, F::Get_Fan_Recent_Rank_Record, "1#0", "player=10001; name=41-6E-6E; fan=11; pattern=22; time=?; not used=0");
    expectFields(ann, F::Get_Pattern_King_Rank, "0", "player=10001; name=41-6E-6E; pattern=22; time=?");
    expectFields(ann, F::Get_Pattern_King_Top_Rank, "0", "player=10001; name=41-6E-6E; times=1; time=?");
    server.wait(std::chrono::days(1));
    expectFields(ann, F::Get_Fan_Top_Rank_Record, "1#0", "player=10001; name=41-6E-6E; times=1; time=?");
}

TEST(ServerReplies, DescribeAFriendRoom) {
    InProcessServer server;
    InProcessClient ann(server, "Ann"), bob(server, "Bob");
    const std::string room = ann.openRoom();
    const std::string players = "host=10001; player 2=10002; player 3=0; player 4=0; ";
    const std::string ports = "port of the lobby=?; port 2=0; port 3=0; port 4=0; port of the table=0; "; // 0 until the device has connected
    const std::string names = "name of the host=41-6E-6E; name 2=42-6F-62; name 3=; name 4=";
    expectFields(bob, F::FriendJoinRoom, room, "number=" + room + "; variant=0; " + players + ports + names);
}

TEST(ServerReplies, RefuseCallsThatAreNotOfferedToPlayers) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    for (const F func : {F::GetSetting, static_cast<F>(12345), F::BonusItemGrant, F::SendMailToSelf, F::Get_Bug_Report, F::AddDummy_ply_record, F::AddDummy_fanlist})
        EXPECT_EQ(ann.call(func), kNotOffered) << fieldText(func);
    for (const F stored : {F::UpdateLastLoginVersion, F::PushSetting, F::UpdateSpecialEventPlayerPlayRecord})
        EXPECT_EQ(ann.call(stored), "") << "the game expects an empty reply to " << fieldText(stored);
}

TEST(ServerReplies, DevelopersCanAddTestRecords) {
    InProcessServer server(kWithDeveloperCalls);
    InProcessClient ann(server, "Ann");
    db_ply_record record;
    record.MJ_Type = MJ_TYPE::TAIWAN;
    record.Tsumo = 7;
    EXPECT_EQ(ann.call(F::AddDummy_ply_record, record.ToNetString()), "");
    EXPECT_EQ(ann.statistics(MJ_TYPE::TAIWAN).Tsumo, 7);
    EXPECT_EQ(ann.call(F::AddDummy_ply_record, "nonsense"), kWrongArguments);
    db_ply_fanlist row;
    row.MJ_Type = MJ_TYPE::TAIWAN;
    row.Pattern = 1; // each call adds one win with it
    EXPECT_EQ(ann.call(F::AddDummy_fanlist, row.ToNetString()), "");
    EXPECT_EQ(ann.fetch<db_ply_fanlist>(F::GetFan, modeAndVariant(MJ_TYPE::TAIWAN)).Freq, 1);
    EXPECT_EQ(ann.call(F::AddDummy_fanlist, ""), kWrongArguments);
}

} // namespace
