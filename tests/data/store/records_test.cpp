// The player's statistics in the store.
#include "tests/data/store/store_fixture.h"

#include "data/store/after_match.h"

using testing::ElementsAre;

namespace {

class RecordStoreTest : public StoreTest {};

TEST_F(RecordStoreTest, FinishedMatchUpdatesStatisticsAndPatterns) {
    MatchResult match;
    match.mjType = MJ_TYPE::CANTON;
    match.patternRecord = {5, 5, 12}; // the patterns with which the player has won
    match.leading = 1;
    store.UpdateRecordWithBattleData_Single(match);
    EXPECT_EQ(store.records.size(), 1u);
    EXPECT_EQ(store.GetRecord(GameMode::Single, MJ_TYPE::CANTON)->Last_8_Result, "00000001");
    EXPECT_EQ(db_ply_fanlist::ToNetString(store.GetFanList(MJ_TYPE::CANTON)), "0;1;5;2#0;1;12;1"); // player;variant;pattern;wins
    store.UpdateRecordWithBattleData_Single(match);
    EXPECT_EQ(store.records.size(), 1u);
    EXPECT_EQ(store.GetFanList(MJ_TYPE::CANTON, 5)->Freq, 4);
}

// A record is player;mode;variant;level;experience, followed by 16 other numbers. The second of these is the number of free matches, here 2.
TEST_F(RecordStoreTest, NewRecordsReplaceThoseForTheSameModeOrPattern) {
    for (const auto &[variant, experience] : {std::pair("0", "50"), {"1", "90"}, {"2", "90"}})
        store.AddRecord(db_ply_record::Parse(std::string("1;0;") + variant + ";0;" + experience + ";" + fieldsNumbered1To(16) + ";0"));
    EXPECT_EQ(store.GetMaxRecord(), store.records[1]) << "the first one with the most experience";
    const auto first = store.records[0], copy = std::make_shared<db_ply_record>(*first);
    store.SetRecord(copy);
    EXPECT_THAT(store.records, ElementsAre(testing::_, testing::_, copy)) << "it should replace the first record, and be the last one then";
    EXPECT_EQ(store.GetTotalFreePlayed(), 3 * 2);
    store.UpdateFanList(db_ply_fanlist::ParseList("1;5;9#1;6;1#2;5;7#1;5;3"));         // variant;pattern;wins
    EXPECT_EQ(db_ply_fanlist::ToNetString(store.fanlists), "0;1;6;1#0;2;5;7#0;1;5;3"); // the same with the player; 3 wins replace the 9 for the same variant and pattern
}

// The player continues an interrupted match, whose best hand has to be sent at its end, and then a match without such a hand.
TEST_F(RecordStoreTest, AContinuedMatchRestoresOnlyItsOwnBestHand) {
    const AfterMatch matchWithoutHand = AfterMatch::create(store, DateTimeWithZoneHK::Now());
    store.have_insert_fan_data = true;
    store.insert_fan_data = std::make_shared<db_ply_fan>();
    store.insert_fan_data->PLY_Fan = 11;
    const AfterMatch matchWithHand = AfterMatch::create(store, DateTimeWithZoneHK::Now());
    matchWithoutHand.restoreBestHand(store);
    EXPECT_FALSE(store.have_insert_fan_data || store.insert_fan_data);
    matchWithHand.restoreBestHand(store);
    ASSERT_TRUE(store.hasUnsentHand());
    EXPECT_EQ(store.insert_fan_data->PLY_Fan, 11);
    matchWithoutHand.restoreBestHand(store);
    EXPECT_FALSE(store.have_insert_fan_data || store.insert_fan_data);
}

} // namespace
