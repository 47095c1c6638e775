// Mission definitions and their descriptions for the player.
#include "base/files.h"
#include "tests/data/records/mission_lines.h"

using testing::ElementsAre;

namespace {

using enum MissionContent;

class MissionTest : public RecordsTest {};

std::string description(const MissionDefinition &mission) { return db_shr_mission::Parse(missionLine(mission))->GetDescriptionFinal(); }

// The server sends a template for each kind of task (`content`). In this test, a template is the name of the task and all placeholders: {M} for the rule variant,
// {P} for a pattern, {F} for a number of fan, {Q} for how often, and {C} for the level to reach. A placeholder stays if the mission has no value for it, except that
// {C} becomes empty in missions with a `content`. Texts in <> are keys of translated texts. The key of a pattern is "Fan", the variant and the pattern's number.
TEST_F(MissionTest, DescriptionUsesTheTemplateForTheContent) {
    std::string texts; // id;type;code;stage;language;text, with the codes -2, -3 and so on
    for (int code = -2; const char *name : {"pattern", "fan", "level", "first place", "series", "avoided", "flawless", "self-drawn", "total", "hands", "share", "matches", "login"}) {
        texts += std::to_string(100 - code) + ";2;" + std::to_string(code) + ";-1;0;" + hex(name + std::string(": {M}|{P}|{F}|{Q}|{C}")) + "#";
        --code;
    }
    mission_text::Init(texts);
    const std::string any = "[<System_Mission_AllMjType>]"; // the default of these missions is any variant
    EXPECT_EQ(description({.content = Level, .stage = 20}), "level: " + any + "|{P}|{F}|1|20");
    EXPECT_EQ(description({.content = FirstPlace, .variant = 3}), "first place: |{P}|{F}|1|") << "this variant has no name in missions";
    EXPECT_EQ(description({.content = PatternWon, .variant = 1, .pattern = "7,8"}), "pattern: [<System_MJType_Canton>]|<FanCANTON007>|{F}|1|");
    EXPECT_EQ(description({.content = Flawless, .fan = 1}), "flawless: " + any + "|{P}|1|1|");
    EXPECT_EQ(description({.content = Flawless, .fan = 2}), "self-drawn: " + any + "|{P}|2|1|") << "for this kind of task, .fan selects one of two templates";
    EXPECT_EQ(description({.content = Flawless, .fan = 3}), "fan: " + any + "|{P}|3|1|") << "3 selects none of them, so the template about fan is used";
    EXPECT_EQ(description({.content = MatchesPlayed}), "matches: " + any + "|{P}|{F}|1|");
    EXPECT_EQ(description({.content = SocialLogin, .need = -1}), "login: " + any + "|{P}|{F}|{Q}|");
    // Missions without a `content` are about a pattern or a number of fan.
    EXPECT_EQ(description({.variant = -3, .pattern = "1234"}), "pattern: {M}|<Fan-31234>|{F}|1|{C}") << "-3, which stands for no variant, and the pattern 1234";
    EXPECT_EQ(description({.pattern = "7"}), "pattern: " + any + "|<FanKorvane007>|{F}|1|{C}") << "for any variant, the pattern should have its name in Korvane";
    EXPECT_EQ(description({.fan = 8}), "fan: " + any + "|{P}|8|1|{C}");
    context.noWords = true; // without translated texts
    EXPECT_EQ(description({.pattern = "7"}), "pattern: []|FanKorvane007|{F}|1|{C}");
}

// Daily missions (the type 1) without such a task use the template for their action and stage. -1 stands for any type or stage.
TEST_F(MissionTest, OtherDescriptionsDependOnTheActionAndStage) {
    mission_text::Init("1;1;5;3;0;" + hex("action 5, stage 3") + "#2;-1;6;-1;0;" + hex("action 6 {M}")); // id;type;action;stage;language;text
    EXPECT_EQ(description({.type = 1, .action = 5, .stage = 3}), "action 5, stage 3");
    EXPECT_EQ(description({.type = 1, .action = 6}), "action 6 [<System_Mission_AllMjType>]") << "{M} stands for the variant";
    EXPECT_EQ(description({.type = 1, .action = 7, .description = hex("own text {F}")}), "own text {F}") << "there is no template for it";
    EXPECT_EQ(description({.type = 1, .action = 7, .description = "no hexadecimal text"}), "");
}

// Unless given, a mission is an achievement (the type 2) for any variant (-2).
TEST_F(MissionTest, SortsAndFindsDefinitions) {
    defineMissions({{.id = 1, .content = SocialLogin, .action = 9, .variant = 1}, {.id = 2, .content = SocialLogin, .action = 3, .variant = 1}, {.id = 3}, {.id = 4, .type = 1, .content = Share}});
    EXPECT_THAT(idsOf(db_shr_mission::Get()), ElementsAre(4, 3, 2, 1)) << "by type, variant and action";
    EXPECT_EQ(db_shr_mission::GetFacebookLoginMission()->MissionID, 2);
    EXPECT_EQ(db_shr_mission::GetFacebookShareMission()->MissionID, 4);
    EXPECT_EQ(db_shr_mission::Get(2, MJ_TYPE::CANTON, true).size(), 3u) << "all achievements, including the one for any variant";
    EXPECT_EQ(db_shr_mission::Get(2, MJ_TYPE::CANTON, false).size(), 2u);
    EXPECT_EQ(db_shr_mission::GetByMissionID(3)->Attachments[0]->Amount, 5) << "the reward of all missions in these tests";
}

// Each kind of mission has a description and a label for the progress. The server's file of texts contains the descriptions, each with a code (a number), and
// the game's file the labels, each with a key. A kind with two variants has two of each. Players must recognise a mission by its label.
TEST(MissionKinds, DescriptionsAndLabelsOfAllKindsExistAndAreEqual) {
    const auto textsIn = [](const char *file, const std::string &firstColumn) { // in all languages, separated by tabs
        const std::string table = Files::current().read(std::string(ASSETS) + file).value();
        const std::size_t row = table.find("\n" + firstColumn + "\t"), start = row + firstColumn.size() + 2;
        return row == table.npos ? "" : table.substr(start, table.find('\n', start) - start);
    };
    for (const MissionKind &kind : kMissionKinds) {
        EXPECT_TRUE(kind.texts[0].descriptionCode != 0 || !kind.isOffered) << "no description: " << static_cast<int>(kind.content);
        for (const auto &[code, key] : kind.texts) {
            const std::string descriptions = code == 0 ? "" : textsIn("server/mission_texts.tsv", std::to_string(code));
            EXPECT_TRUE(code == 0 || !descriptions.empty()) << code;
            if (key && *key) {
                EXPECT_EQ(textsIn("texts/words.tsv", key), descriptions);
            }
        }
    }
}

} // namespace
