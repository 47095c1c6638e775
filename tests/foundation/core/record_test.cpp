#include "foundation/core/base64_serialization.h"

#include "base/files.h"
#include "foundation/core/aes256.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/list_extension.h"
#include "foundation/core/string_extension.h"
#include "foundation/core/text_encoding.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::HasSubstr;

namespace {

// The records of a match as other devices store them.
enum class PLAN { UNKNOWN };
enum class MJ_TYPE { Korvane };
enum class GameMode { Single };
enum class SingleGameModeType { Free };
enum class OnlineGameModeType { None };
ENUM_NAMES(PLAN, UNKNOWN)
ENUM_NAMES(MJ_TYPE, Korvane)
ENUM_NAMES(GameMode, Single)
ENUM_NAMES(SingleGameModeType, Free)
ENUM_NAMES(OnlineGameModeType, None)

struct PlayerAction {
    std::string gamelog;
    bool operator==(const PlayerAction &) const = default;
    static const RecordClass &recordClass();
};
RECORD_FIELDS(PlayerAction, gamelog)

struct BattlePlayer {
    int PlayerId = 0;
    std::string Name;
    int Level = 0;
    bool IsMe = false;
    int CurrentPoint = 0, CurrentLeading = 0;
    std::array<int, 4> pointTaiwan{}, timesTaiwan{};
    bool operator==(const BattlePlayer &) const = default;
    static const RecordClass &recordClass();
};
RECORD_FIELDS(BattlePlayer, PlayerId, Name, Level, IsMe, CurrentPoint, CurrentLeading, pointTaiwan, timesTaiwan)

struct GameRecord {
    int numRound = 0, numDealer = 0, startDealer = 0;
    float playerTimer = -1;
    std::vector<std::uint8_t> ordering;
    std::vector<PlayerAction> playerActions;
    std::array<bool, 4> playerAgari{};
    std::optional<std::array<int, 4>> aiStunThreshold;
    bool operator==(const GameRecord &) const = default;
    static const RecordClass &recordClass();
};
RECORD_FIELDS(GameRecord, numRound, numDealer, startDealer, playerTimer, ordering, playerActions, playerAgari,
              aiStunThreshold)

struct BattleDataInfo {
    bool resultUploaded = false, gameFinished = false;
    PLAN plan{};
    MJ_TYPE mjType{};
    GameMode gameMode{};
    SingleGameModeType singleGameModeType{};
    OnlineGameModeType onlineGameModeType{};
    DateTime GameStartTime;
    int currentGame = 0;
    std::string Save_Replay_Date;
    int current_patternRecord = 0, event_id = -1, Advice01Used = 0, Advice02Used = 0, Ron = 0, Tsumo = 0, Lose = 0,
        Point = 0, Leading = 0;
    std::vector<int> fanRecord, patternRecord;
    std::vector<BattlePlayer> players;
    GameRecord lastGame;
    bool operator==(const BattleDataInfo &) const = default;
    static const RecordClass &recordClass();
};
RECORD_FIELDS(BattleDataInfo, resultUploaded, gameFinished, plan, mjType, gameMode, singleGameModeType,
              onlineGameModeType, GameStartTime, currentGame, Save_Replay_Date, current_patternRecord, event_id,
              Advice01Used, Advice02Used, Ron, Tsumo, Lose, Point, Leading, fanRecord, patternRecord, players, lastGame)

class RecordTest : public testing::Test {
protected:
    ~RecordTest() override { BuildSettings::setCurrent(before_); }

    // The stored graph of a reference file, and what it should say.
    struct Reference { std::string text, state, players, wall; };
    static Reference reference(int number) {
        Reference reference;
        std::string marker, blob;
        for (const std::string &line : StringExtension::split(
                 Files().read(TEST_DATA "record-" + std::to_string(number) + ".txt").value(), "\n")) {
            if (line.starts_with("marker "))
                marker = AES256::AES_Encrypt(line.substr(7));
            else if (line.starts_with("blob "))
                blob = line.substr(5);
            else if (line.starts_with("state: "))
                reference.state = line.substr(7);
            else if (line.starts_with("record: "))
                reference.wall = StringExtension::split(line, "@")[1], reference.players = line.substr(8, line.find('$') - 8);
        }
        reference.text = *AES256::AES_Decrypt(StringExtension::ReplaceAny(blob, {marker}, ""));
        return reference;
    }

    BuildSettings settings_ = BuildSettings::fromFile(ASSETS "settings.txt");
    const BuildSettings *before_ = BuildSettings::setCurrent(&settings_);
};

TEST_F(RecordTest, ReadsTheReferenceRecords) {
    for (int number = 101; number <= 104; number++) {
        const Reference expected = reference(number);
        const auto read = Base64Serialization::Deserialize<BattleDataInfo>(expected.text);
        ASSERT_TRUE(read) << read.error();
        const BattleDataInfo &data = **read;
        EXPECT_EQ(StringExtension::Interpolate("finished {0}, uploaded {1}, started {2}, replay date '{3}'",
                                               data.gameFinished, data.resultUploaded, data.GameStartTime,
                                               data.Save_Replay_Date), expected.state);
        EXPECT_EQ(ListExtension::ToCSV(data.lastGame.ordering, ","), expected.wall);
        ASSERT_EQ(data.players.size(), 4u);
        EXPECT_EQ(data.players[0].Name, "Zoë 陳");
        EXPECT_THAT(expected.players, HasSubstr(StringExtension::Interpolate(";{0},{1},{2},", data.players[3].PlayerId,
                                                                             data.players[3].Name,
                                                                             data.players[3].CurrentPoint)));

        const auto again = Base64Serialization::Deserialize<BattleDataInfo>(Base64Serialization::Serialize(data));
        ASSERT_TRUE(again) << again.error();
        EXPECT_TRUE(**again == data);
    }
}

// Other builds must read what we write: a record without spare places comes out as they wrote it.
TEST_F(RecordTest, WritesTheSameBytesAsTheReference) {
    const std::string text = reference(101).text;
    EXPECT_EQ(Base64Serialization::Serialize(**Base64Serialization::Deserialize<BattleDataInfo>(text)), text);
}

} // namespace
