// Missions: their definitions, what they say to the player, and the player's progress.
#include "tests/data/records/records_fixture.h"

using testing::ElementsAre;

namespace {

class MissionTest : public RecordsTest {
protected:
    struct Definition {
        int id = 1, type = 2, content = -1, action = 1, stage = 1, variant = -2;
        std::string pattern = "-1";
        int fan = -1, need = 1;
        std::string description = {};
    };
    static std::string line(const Definition &d) {
        std::string line;
        for (const int number : {d.id, d.type, d.content, d.action, d.stage, d.variant})
            line += std::to_string(number) + ";";
        return line + d.pattern + ";" + std::to_string(d.fan) + ";" + std::to_string(d.need) + ";1,5;" + d.description;
    }
    static void define(const std::vector<Definition> &definitions) {
        std::vector<std::string> lines;
        for (const Definition &definition : definitions)
            lines.push_back(line(definition));
        db_shr_mission::Init(db_shr_mission::ParseList(ListExtension::ToCSV(lines, "#")));
    }
    static std::vector<int> ids(const Rows<db_ply_mission> &rows) {
        std::vector<int> found;
        for (const auto &row : rows)
            found.push_back(row->MissionID);
        return found;
    }
};

TEST_F(MissionTest, ContentChoosesTheTemplateAndFillsIt) {
    const std::string codes = "{M}{P}{F}{Q}{C}";
    std::string texts;
    for (int code = -14; code <= -2; ++code)
        texts += std::to_string(100 - code) + ";2;" + std::to_string(code) + ";-1;0;" +
                 hex(std::to_string(-code) + " " + codes) + "#";
    mission_text::Init(texts + "1;1;5;3;0;" + hex("own") + "#2;-1;6;-1;0;" + hex("chain {M}"));

    const std::string any = "[<System_Mission_AllMjType>]";
    struct Case { Definition mission; std::string shown; };
    for (const Case &c :
         {Case{{.content = 1, .stage = 20}, "4 " + any + "{P}{F}120"}, Case{{.content = 2, .variant = 3}, "5 {P}{F}1"},
          Case{{.content = 3, .variant = 1, .pattern = "7,8"}, "2 [<System_MJType_Canton>]<FanCANTON007>{F}1"},
          Case{{.content = 4, .fan = 1}, "8 " + any + "{P}11"}, Case{{.content = 4, .fan = 2}, "9 " + any + "{P}21"},
          Case{{.content = 4, .fan = 3}, "3 " + any + "{P}31"}, Case{{.content = 11, .need = -1}, "14 " + any + "{P}{F}{Q}"},
          Case{{.variant = -3, .pattern = "1234"}, "2 {M}<Fan-31234>{F}1{C}"},
          Case{{.pattern = "7"}, "2 " + any + "<FanKorvane007>{F}1{C}"}, Case{{.fan = 8}, "3 " + any + "{P}81{C}"},
          Case{{.type = 1, .action = 5, .stage = 3}, "own"}, Case{{.type = 1, .action = 6}, "chain " + any},
          Case{{.type = 1, .action = 7, .description = hex("told {F}")}, "told {F}"},
          Case{{.type = 1, .action = 7, .description = "no hex"}, ""}})
        EXPECT_EQ(db_shr_mission::Parse(line(c.mission))->GetDescriptionFinal(), c.shown);
    context.noWords = true;
    EXPECT_EQ(db_shr_mission::Parse(line({.pattern = "7"}))->GetDescriptionFinal(), "2 []FanKorvane007{F}1{C}");
}

TEST_F(MissionTest, DefinitionsStandInOrderAndAreFound) {
    define({{.id = 1, .content = 11, .action = 9, .variant = 1}, {.id = 2, .content = 11, .action = 3, .variant = 1}, {.id = 3},
            {.id = 4, .type = 1, .content = 9}});
    std::vector<int> order;
    for (const auto &mission : db_shr_mission::Get())
        order.push_back(mission->MissionID);
    EXPECT_THAT(order, ElementsAre(4, 3, 2, 1));
    EXPECT_EQ(db_shr_mission::GetFacebookLoginMission()->MissionID, 2);
    EXPECT_EQ(db_shr_mission::GetFacebookShareMission()->MissionID, 4);
    EXPECT_EQ(db_shr_mission::Get(2, 1, true).size(), 3u);
    EXPECT_EQ(db_shr_mission::Get(2, 1, false).size(), 2u);
    EXPECT_EQ(db_shr_mission::GetByMissionID(3)->Attachments[0]->Amount, 5);
}

TEST_F(MissionTest, ProgressGoesToTheOpenRow) {
    constexpr auto daily = MissionType::DailyMission;
    store.SetMission(db_ply_mission::ParseList("10;7;5;1#11;7;0;0#12;8;3;1"), daily);
    EXPECT_TRUE(store.SetMissionAutoID(daily, 7, 21));
    EXPECT_TRUE(store.UpdateMissionFreq(daily, 7, 4));
    EXPECT_FALSE(store.UpdateMissionFreq(daily, 8, 4));
    EXPECT_FALSE(store.UpdateMissionFreq(MissionType::Achievement, 7, 4));
    EXPECT_EQ(store.GetMissionByMissionID(daily, 7)->AutoID, 10);
    EXPECT_TRUE(store.UpdateMissionCompletedByAutoID(daily, 21, 1));
    EXPECT_TRUE(store.RemoveMissionByAutoID(daily, 12));
    EXPECT_FALSE(store.RemoveMissionByAutoID(daily, 12));
    EXPECT_EQ(db_ply_mission::ToNetString(store.dailymission), "10;7;5;1#21;7;4;1");
    EXPECT_EQ(store.Mission_RefeshTime, DateTimeWithZoneHK::Now());
}

TEST_F(MissionTest, TheWindowListsOpenMissionsAndTheStageOfEachChain) {
    // Rows that came before their definitions are linked once these are there; mission 99 has none.
    store.SetMission(db_ply_mission::ParseList("10;1;0;1#11;2;0;0#12;3;5;0#13;99;9;0"), MissionType::DailyMission);
    store.SetMission(db_ply_mission::ParseList("20;4;9;1#21;5;1;0#22;99;9;0"), MissionType::Achievement);
    EXPECT_TRUE(store.GetAllMissions(MissionType::DailyMission, false).empty());
    define({{.id = 1, .type = 1}, {.id = 2, .type = 1, .variant = 0}, {.id = 3, .type = 1, .variant = 1, .need = 5},
            {.id = 4, .action = 1, .stage = 1}, {.id = 5, .action = 1, .stage = 2, .need = 3}, {.id = 6, .action = 2}});
    EXPECT_THAT(ids(store.GetAllMissions(MissionType::DailyMission, false)), ElementsAre(3, 2));
    EXPECT_THAT(ids(store.GetAllMissions(MissionType::Achievement, true)), ElementsAre(5, 6));
    const auto all = store.GetAllMissions(MissionType::Achievement, false);
    EXPECT_THAT(ids(all), ElementsAre(4, 6));
    EXPECT_EQ(all[1]->ToNetString(), "-1;6;0;0");
    EXPECT_EQ(store.achievement.size(), 3u);
    EXPECT_EQ(store.GetMission(MissionType::Achievement, 1, 2), store.achievement[1]);
    EXPECT_THAT(ids(store.GetMissionsByMJType(MissionType::DailyMission, 1)), ElementsAre(3));
}

} // namespace
