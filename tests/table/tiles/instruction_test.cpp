#include "rules/tile_notation.h"
#include "table/tiles/instruction_data.h"
#include "tests/support/scene_player.h"

namespace {

struct Words : ScenePlayer {
    // The game's own words replaced by a few.
    explicit Words(std::string_view table) : own(Localisation::setCurrent(&few)) { few.addTable(table, "test"); }
    ~Words() { Localisation::setCurrent(own); }
    Localisation few;
    Localisation *own;
};

std::vector<std::string> idsOf(const InstructionData_Zorqa::ByLanguage &lists) {
    std::vector<std::string> ids;
    for (const auto &[language, list] : lists)
        for (const auto &item : list)
            ids.push_back(item->id + " " + item->pattern + " " + std::to_string(item->fan));
    return ids;
}

} // namespace

TEST(InstructionData, ExamplesAndValuesFollowTheVariantsRows) {
    const struct {
        MJ_TYPE type;
        int row;
        const char *hand;
        int fan;
    } cases[] = {
        {MJ_TYPE::TAIWAN, 66, "123456789p", 10}, {MJ_TYPE::TAIWAN, 67, "123456789p", 20}, {MJ_TYPE::Korvane, 50, "123123123123m", 96},
        {MJ_TYPE::Korvane, 2, "", 1},            {MJ_TYPE::Korvane, 51, "", 0},           {MJ_TYPE::ZUNGJUNG, 0, "", 0},
        {MJ_TYPE::JAPAN, 1, "", 0},
    };
    for (const auto &each : cases) {
        EXPECT_EQ(InstructionData::GetReferencePattern(each.type, each.row), each.hand) << each.row;
        EXPECT_EQ(InstructionData::GetReferenceFan(each.type, each.row), each.fan) << each.row;
    }
}

TEST(InstructionData, AHintListsThePatternsInTheirOrderUpToAGapInTheWords) {
    Words words("key\tzh-TW\nFanCANTON002\ta\nTextCANTON002\tb\nFanCANTON008\tc\nTextCANTON008\td\nFanCANTON009\te\n");
    const auto pattern = [](int id) { return Pattern{"", 0, id}; };
    InstructionData_Zorqa::setList({pattern(8), pattern(2), pattern(9), pattern(8)}, MJ_TYPE::CANTON);
    EXPECT_EQ(idsOf(InstructionData_Zorqa::InstructionDataList_Canton), (std::vector<std::string>{"CANTON008 111z 1", "CANTON002 3f 1"}));
    // A variant without help must not show another one's.
    InstructionData_Zorqa::setList({pattern(8)}, MJ_TYPE::JAPAN);
    EXPECT_TRUE(idsOf(InstructionData_Zorqa::InstructionDataList_Canton).empty());
    EXPECT_TRUE(idsOf(InstructionData_Zorqa::InstructionDataList_Korvane).empty());
}
