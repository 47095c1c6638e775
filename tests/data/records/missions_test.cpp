// Mission definitions and their descriptions for the player.
#include "base/files.h"
#include "tests/data/records/mission_lines.h"

using testing::ElementsAre;

namespace {

using enum MissionContent;

class MissionTest : public RecordsTest {};

// Each template begins with its code, so that the result shows which one was used. It contains placeholders for the variant {M}, pattern {P}, fan {F},
// required number {Q} and level {C}. Those that the mission does not use stay. Texts in <> are keys of translated texts.
TEST_F(MissionTest, DescriptionUsesTheTemplateForTheContent) {
    const std::string codes = "{M}|{P}|{F}|{Q}|{C}";
    std::string texts;
    for (int code = -14; code <= -2; ++code)
        texts += std::to_string(100 - code) + ";2;" + std::to_string(code) + ";-1;0;" +
                 hex(std::to_string(-code) + " " + codes) + "#";
    mission_text::Init(texts + "1;1;5;3;0;" + hex("own") + "#2;-1;6;-1;0;" + hex("chain {M}")); // id;type;code or action;stage;language;text

    const std::string any = "[<System_Mission_AllMjType>]";
    struct Case { MissionDefinition mission; std::string shown; };
    for (const Case &c :
         {Case{{.content = Level, .stage = 20}, "4 " + any + "|{P}|{F}|1|20"}, Case{{.content = FirstPlace, .variant = 3}, "5 |{P}|{F}|1|"},
          Case{{.content = PatternWon, .variant = 1, .pattern = "7,8"}, "2 [<System_MJType_Canton>]|<FanCANTON007>|{F}|1|"},
          Case{{.content = Flawless, .fan = 1}, "8 " + any + "|{P}|1|1|"}, Case{{.content = Flawless, .fan = 2}, "9 " + any + "|{P}|2|1|"},
          Case{{.content = Flawless, .fan = 3}, "3 " + any + "|{P}|3|1|"}, Case{{.content = MatchesPlayed}, "13 " + any + "|{P}|{F}|1|"},
          Case{{.content = SocialLogin, .need = -1}, "14 " + any + "|{P}|{F}|{Q}|"},
          Case{{.variant = -3, .pattern = "1234"}, "2 {M}|<Fan-31234>|{F}|1|{C}"},
          Case{{.pattern = "7"}, "2 " + any + "|<FanKorvane007>|{F}|1|{C}"}, Case{{.fan = 8}, "3 " + any + "|{P}|8|1|{C}"},
          Case{{.type = 1, .action = 5, .stage = 3}, "own"}, Case{{.type = 1, .action = 6}, "chain " + any},
          Case{{.type = 1, .action = 7, .description = hex("told {F}")}, "told {F}"},
          Case{{.type = 1, .action = 7, .description = "no hex"}, ""}})
        EXPECT_EQ(db_shr_mission::Parse(missionLine(c.mission))->GetDescriptionFinal(), c.shown);
    context.noWords = true;
    EXPECT_EQ(db_shr_mission::Parse(missionLine({.pattern = "7"}))->GetDescriptionFinal(), "2 []|FanKorvane007|{F}|1|{C}");
}

TEST_F(MissionTest, SortsAndFindsDefinitions) {
    defineMissions({{.id = 1, .content = SocialLogin, .action = 9, .variant = 1}, {.id = 2, .content = SocialLogin, .action = 3, .variant = 1}, {.id = 3}, {.id = 4, .type = 1, .content = Share}});
    std::vector<int> order;
    for (const auto &mission : db_shr_mission::Get())
        order.push_back(mission->MissionID);
    EXPECT_THAT(order, ElementsAre(4, 3, 2, 1)) << "by type, variant and action";
    EXPECT_EQ(db_shr_mission::GetFacebookLoginMission()->MissionID, 2);
    EXPECT_EQ(db_shr_mission::GetFacebookShareMission()->MissionID, 4);
    EXPECT_EQ(db_shr_mission::Get(2, MJ_TYPE::CANTON, true).size(), 3u) << "all achievements (the type 2), including the one for any variant";
    EXPECT_EQ(db_shr_mission::Get(2, MJ_TYPE::CANTON, false).size(), 2u);
    EXPECT_EQ(db_shr_mission::GetByMissionID(3)->Attachments[0]->Amount, 5) << "the reward of all missions in these tests";
}

// The server's texts are found by a code, those of the game by a key.
TEST(MissionKinds, TextsOfAllKindsExist) {
    const std::string serverTexts = Files::current().read(ASSETS "server/mission_texts.tsv").value();
    const std::string gameTexts = Files::current().read(ASSETS "texts/words.tsv").value();
    for (const MissionKind &kind : kMissionKinds) {
        EXPECT_TRUE(kind.texts[0].descriptionCode != 0 || !kind.isOffered) << static_cast<int>(kind.content);
        for (const auto &[code, key] : kind.texts) {
            EXPECT_TRUE(code == 0 || serverTexts.find("\n" + std::to_string(code) + "\t") != serverTexts.npos) << code;
            EXPECT_TRUE(!key || !*key || gameTexts.find("\n" + std::string(key) + "\t") != gameTexts.npos) << key;
        }
    }
}

} // namespace
