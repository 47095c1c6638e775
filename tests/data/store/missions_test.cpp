// The player's progress in missions.
#include "tests/data/records/mission_lines.h"
#include "tests/data/store/store_fixture.h"

using testing::ElementsAre;

namespace {

class MissionStoreTest : public StoreTest {};

// A record is id;mission;count;rewarded. A player can have a mission twice, from yesterday and today. The one without its reward is open.
TEST_F(MissionStoreTest, ProgressIsStoredInTheOpenRecord) {
    constexpr auto daily = MissionType::DailyMission;
    store.SetMission({}, MissionType::Achievement);
    EXPECT_EQ(store.Mission_RefeshTime, neverFetched()) << "storing an achievement should not count as having fetched today's missions";
    store.SetMission(db_ply_mission::ParseList("10;7;5;1#11;7;0;0#12;8;3;1"), daily);
    EXPECT_TRUE(store.SetMissionAutoID(daily, 7, 21)); // the record 11 gets the id 21
    EXPECT_TRUE(store.UpdateMissionFreq(daily, 7, 4));
    EXPECT_FALSE(store.UpdateMissionFreq(daily, 8, 4)) << "the player already has the reward";
    EXPECT_FALSE(store.UpdateMissionFreq(MissionType::Achievement, 7, 4)) << "7 is a daily mission";
    EXPECT_EQ(store.GetMissionByMissionID(daily, 7)->AutoID, 10) << "this finds the first record, even if it is not open";
    EXPECT_TRUE(store.UpdateMissionCompletedByAutoID(daily, 21, 1));
    EXPECT_TRUE(store.RemoveMissionByAutoID(daily, 12));
    EXPECT_FALSE(store.RemoveMissionByAutoID(daily, 12));
    EXPECT_EQ(db_ply_mission::ToNetString(store.dailymission), "10;7;5;1#21;7;4;1");
    EXPECT_EQ(store.Mission_RefeshTime, DateTimeWithZoneHK::Now());
}

// A record is id;mission;count;rewarded. Achievements with the same action are a chain, in which one stage follows the other. defineMissions() sends what
// the missions are about. Unless given, the type is 2 (an achievement), the stage 1, and the necessary count (`need`) 1.
TEST_F(MissionStoreTest, ListsOpenMissionsAndTheCurrentStageOfEachChain) {
    // The records arrive before their definitions. Mission 99 has no definition.
    store.SetMission(db_ply_mission::ParseList("10;1;0;1#11;2;0;0#12;3;5;0#13;99;9;0"), MissionType::DailyMission);
    store.SetMission(db_ply_mission::ParseList("20;4;9;1#21;5;1;0#22;99;9;0"), MissionType::Achievement);
    EXPECT_TRUE(store.GetAllMissions(MissionType::DailyMission, false).empty());
    defineMissions({{.id = 1, .type = 1}, {.id = 2, .type = 1, .variant = 0}, {.id = 3, .type = 1, .variant = 1, .need = 5},
            {.id = 4, .action = 1, .stage = 1}, {.id = 5, .action = 1, .stage = 2, .need = 3}, {.id = 6, .action = 2}});
    EXPECT_THAT(idsOf(store.GetAllMissions(MissionType::DailyMission, false)), ElementsAre(3, 2)) << "1 already has its reward; 3 comes first, because its count is reached";
    EXPECT_THAT(idsOf(store.GetAllMissions(MissionType::Achievement, /*ExculdeCompleted=*/true)), ElementsAre(5, 6)) << "5 follows 4, whose reward has been collected";
    const auto firstStages = store.GetAllMissions(MissionType::Achievement, /*ExculdeCompleted=*/false);
    EXPECT_THAT(idsOf(firstStages), ElementsAre(4, 6));
    EXPECT_EQ(firstStages[1]->ToNetString(), "-1;6;0;0") << "a mission without progress should get an empty record";
    EXPECT_EQ(store.achievement.size(), 3u) << "the empty record should not be stored";
    EXPECT_EQ(store.GetMission(MissionType::Achievement, 1, 2), store.achievement[1]) << "the second stage of the first chain";
    EXPECT_THAT(idsOf(store.GetMissionsByMJType(MissionType::DailyMission, MJ_TYPE::CANTON)), ElementsAre(3));
}

} // namespace
