// Events and tournaments in the store.
#include "tests/data/store/store_fixture.h"

using testing::ElementsAre;

namespace {

class EventStoreTest : public StoreTest {};

// An event is id;type;start;end. The current time is 2026/01/01 08:10:00.
TEST_F(EventStoreTest, FindsTheFirstEventThatHasNotEnded) {
    db_evt_info::Init("2;10;2026/01/01 08:10:01;2026/02/01 00:00:00;;#3;10;2026/01/01 08:09:59;2026/01/01 08:10:00;;");
    EXPECT_EQ(store.GetEventMarchEndTime(10), DateTime(2026, 2, 1)); // the first that has not ended
    EXPECT_EQ(store.GetEventMarchStartTime(11), DateTime(2000, 1, 1)) << "there is no event of this type";
}

// Each entry gets its place as the last field. The fourth field is the score. Consecutive groups with the same score share a place. An invalid score counts as 0.
TEST_F(EventStoreTest, AddsPlacesToSpecialEventRankings) {
    store.Setup_SpecialEvent_RankRecord_Limit100_List("A#B#C");
    EXPECT_THAT(store.SpecialEvent_RankRecordLimit100_List, ElementsAre("A;1", "B;2", "C;3"));
    store.Setup_SpecialEvent_RankRecord_Limit100_List("D");
    EXPECT_THAT(store.SpecialEvent_RankRecordLimit100_List, ElementsAre("D;1"));
    store.Setup_SpecialEvent_GroupRankRecord_Limit100_List(";;;900#;;;900#;;;700#;;;900#;;;x#short");
    EXPECT_THAT(store.SpecialEvent_GroupRankRecordLimit100_List, ElementsAre(";;;900;1", ";;;900;1", ";;;700;2", ";;;900;3", ";;;x;4", "short;4"));
}

TEST_F(EventStoreTest, OpenTournamentsAreFoundByTheirId) {
    EXPECT_EQ(store.Get_Nametourment_ActiveEvent(1), nullptr);
    EXPECT_EQ(store.nametourment_activeeventinfo_RefeshTime, DateTime());
    const auto list = db_nametourment_activeevent::ParseList(fieldsNumbered1To(18) + "#" + fieldsNumbered1To(18) + "#2"); // twice the id 1, and an incomplete record
    store.Set_Nametourment_ActiveEvent_List(list);
    EXPECT_EQ(store.Get_Nametourment_ActiveEvent(1), list[0]);
    EXPECT_EQ(store.nametourment_activeeventinfo_RefeshTime, DateTimeWithZoneHK::Now());
}

} // namespace
