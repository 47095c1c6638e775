#include "table/record/battle_data.h"

#include "base/files.h"
#include "foundation/core/base64_serialization.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/project_path.h"
#include "foundation/core/text_encoding.h"
#include "table/record/match_bounds.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <limits>
#include <map>
#include <sstream>
#include <thread>
#include <utility>

namespace {

// Records as other devices wrote them, with what they hold.
std::map<std::string, std::string> reference(int number) {
    std::ifstream file(TEST_DATA "record-" + std::to_string(number) + ".txt");
    std::map<std::string, std::string> fields;
    for (std::string line; std::getline(file, line);)
        if (const std::size_t space = line.find(' '); space != line.npos) {
            std::string name = line.substr(0, space);
            if (name.ends_with(':'))
                name.pop_back();
            fields[name] = line.substr(space + 1);
        }
    return fields;
}

class Records : public testing::Test {
protected:
    void SetUp() override {
        BuildSettings::setCurrent(&settings_);
        folder_ = std::filesystem::temp_directory_path() / ("records-" + std::to_string(::getpid()));
        std::filesystem::create_directories(folder_);
        ProjectPath::setFolders(folder_.string() + "/", folder_.string() + "/");
    }
    void TearDown() override {
        std::filesystem::remove_all(folder_);
        BuildSettings::setCurrent(nullptr);
    }
    BuildSettings settings_ = BuildSettings::fromFile(ASSETS "settings.txt");
    std::filesystem::path folder_;
};

TEST_F(Records, ofOtherDevicesReadAsTheyWereMade) {
    for (const int number : {101, 102, 103, 104}) {
        auto fields = reference(number);
        const BattleData::Read read = BattleData::read(fields["blob"]);
        ASSERT_TRUE(read.record) << number << ": " << read.error;
        EXPECT_EQ(read.record->ToString(), fields["record"]);
        EXPECT_EQ(read.record->ToNetString_BattleFinish(), fields["upload"]);
        const BattleData::Read again = BattleData::read(BattleData::write(*read.record));
        ASSERT_TRUE(again.record) << again.error;
        EXPECT_EQ(again.record->ToString(), fields["record"]);
    }
}

TEST_F(Records, fromBeforeAFieldWasStoredHaveItsDefault) {
    const auto read = BattleData::read(reference(101)["blob"]);
    ASSERT_TRUE(read.record && read.record->lastGame.aiStunThreshold && read.record->lastGame.playerTimer != -1);
    std::string bytes = *base64Decode(Base64Serialization::Serialize(*read.record));
    for (const std::string_view field : {"playerTimer", "aiStunThreshold"})
        bytes[bytes.find(field)] = '-'; // a name that nobody knows
    const auto older = Base64Serialization::Deserialize<BattleDataInfo>(base64Encode(bytes));
    ASSERT_TRUE(older) << older.error();
    EXPECT_EQ((*older)->lastGame.playerTimer, -1);
    EXPECT_FALSE((*older)->lastGame.aiStunThreshold);
    EXPECT_EQ((*older)->lastGame.ordering, read.record->lastGame.ordering);
}

TEST_F(Records, thatAreDamagedAreRefusedAndChangeNothing) {
    const std::string blob = reference(102)["blob"];
    BattleData data;
    data.Load_Data(blob);
    ASSERT_TRUE(data.Data);
    const std::string before = data.Data->ToString();
    std::string twisted = blob;
    twisted[blob.size() / 2] = twisted[blob.size() / 2] == 'A' ? 'B' : 'A';
    for (const std::string &bad : {blob.substr(16), blob.substr(3), blob.substr(0, 640) + blob.substr(blob.size() - 64), twisted})
        if (!BattleData::read(bad).record)
            data.Load_Data(bad);
    EXPECT_EQ(data.Data->ToString(), before);
    // A text without the mark is no record at all: there is nothing to resume.
    data.Load_Data("something else");
    EXPECT_FALSE(data.GetResume());
}

// Numbers that no table counts up to: they would be shown and added up all the same.
TEST_F(Records, haveTheirNumbersWithinBounds) {
    BattleDataInfo record;
    record.players.resize(4);
    record.players[0].CurrentPoint = std::numeric_limits<int>::max();
    record.players[1].CurrentPoint = std::numeric_limits<int>::min();
    record.players[1].pointTaiwan.fill(std::numeric_limits<int>::min());
    record.players[2].Level = std::numeric_limits<int>::max();
    record.players[3].CurrentPoint = -4200;
    const auto read = BattleData::read(BattleData::write(record)).record;
    ASSERT_TRUE(read);
    EXPECT_EQ(read->players[0].CurrentPoint, kMostPoints);
    EXPECT_EQ(read->players[1].CurrentPoint, -kMostPoints);
    EXPECT_EQ(read->players[1].pointTaiwan[3], -kMostPoints);
    EXPECT_EQ(read->players[2].Level, 999);
    EXPECT_EQ(read->players[3].CurrentPoint, -4200);
}

// Small ones can hold them, and a server plays them all.
TEST_F(Records, haveNoThousandsOfMoves) {
    BattleDataInfo record;
    record.lastGame.playerActions.resize(500);
    EXPECT_TRUE(BattleData::read(BattleData::write(record)).record);
    record.lastGame.playerActions.resize(5000);
    EXPECT_FALSE(BattleData::read(BattleData::write(record)).record);
}

TEST_F(Records, surviveTheProgramInTheirFile) {
    BattleData data;
    data.Load_Data(reference(101)["blob"]);
    ASSERT_TRUE(data.Save());
    BattleData next;
    next.Init(false, false);
    ASSERT_TRUE(next.Data);
    EXPECT_EQ(next.Data->ToString(), data.Data->ToString());
    EXPECT_TRUE(next.GetResume());
}

// A power cut leaves the file that is written most often empty or full of zeros.
TEST_F(Records, areFoundInTheBackupWhenTheResumeFileIsLost) {
    BattleData data;
    data.Load_Data(reference(101)["blob"]);
    ASSERT_TRUE(data.Save_BackupData());
    for (const std::string &left : {std::string(), std::string(512, '\0'), reference(102)["blob"].substr(16)}) {
        ASSERT_TRUE(Files::current().write(BattleData::FilePath(), left));
        BattleData next;
        next.Init(false, false);
        EXPECT_TRUE(next.GetResume());
        EXPECT_EQ(next.Data->ToString(), data.Data->ToString());
    }
    data.Data->gameFinished = data.Data->resultUploaded = true;
    ASSERT_TRUE(data.Save_BackupData());
    BattleData next;
    next.Init(false, false);
    EXPECT_FALSE(next.GetResume());
}

// A disk that is slow at first, so that a later record could overtake an earlier one.
class SlowDisk : public Files {
public:
    SlowDisk() : before_(setCurrent(this)) {}
    ~SlowDisk() override { setCurrent(before_); }
    bool writeOften(const std::string &path, std::string_view content) override {
        std::this_thread::sleep_for(std::chrono::milliseconds(std::exchange(delay_, delay_ / 2)));
        return Files::writeOften(path, content);
    }

private:
    Files *before_;
    int delay_ = 100;
};

TEST_F(Records, areWrittenBesideTheGameInTheirOrder) {
    const SlowDisk disk;
    BattleData data;
    data.Load_Data(reference(101)["blob"]);
    const auto start = std::chrono::steady_clock::now();
    for (int turn = 1; turn <= 5; ++turn) {
        data.Data->lastGame.playerActions.emplace_back("2::7#" + std::to_string(turn));
        data.SaveSoon();
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(100)); // nobody waited
    const std::string last = data.Data->ToString();
    data.Data->Reset(); // what is written was taken before
    data.Init(false, false);
    EXPECT_EQ(data.Data->ToString(), last);
}

} // namespace
