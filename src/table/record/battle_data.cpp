#include "table/record/battle_data.h"

#include "base/log.h"
#include "data/records/level_info.h"
#include "foundation/core/aes256.h"
#include "foundation/core/alt_debug.h"
#include "foundation/core/base64_serialization.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/project_path.h"
#include "foundation/core/string_extension.h"
#include "rules/rule.h"
#include "table/record/match_bounds.h"

#include <algorithm>

using AltDebug::Debug;

namespace {

constexpr std::size_t kPieceSize = 2048;
constexpr std::size_t kLongestLog = 16 << 10; // of one hand; those that are played have 2 KB

// File names and the marker are cipher texts of fixed words of the build.
std::string cipherName(std::string_view setting) {
    return AES256::AES_Encrypt(BuildSettings::current().text(setting));
}

std::string marker() {
    return cipherName("record.marker");
}

std::string logged(const char *which, std::string path) {
    Debug::Log(which, path);
    return path;
}

// What is wrong with a record that reads well; empty when it makes sense.
std::string fault(const BattleDataInfo &record) {
    const int variant = static_cast<int>(record.mjType);
    if (variant < -1 || variant > static_cast<int>(MJ_TYPE::CHINA))
        return "an unknown variant";
    if (!record.players.empty() && record.players.size() != 4)
        return "a match has four players";
    const GameRecord &hand = record.lastGame;
    if (hand.numRound < 0 || hand.numRound > 16 || hand.numDealer < 0 || hand.numDealer > Rule::maxNumDealer || hand.startDealer < 0 || hand.startDealer > 3)
        return "an impossible hand";
    // A small record may name one long entry thousands of times, and an empty one takes time, too.
    std::size_t logged = 8 * hand.playerActions.size();
    for (const PlayerAction &action : hand.playerActions)
        logged += action.gamelog.size();
    if (logged > kLongestLog)
        return "a log that no hand has";
    std::vector<std::uint8_t> wall = hand.ordering;
    std::sort(wall.begin(), wall.end());
    for (std::size_t i = 0; i < wall.size(); ++i)
        if (wall[i] != i || wall.size() != (hasFlowers(record.mjType) ? 144u : 136u))
            return "an impossible wall";
    return {};
}

// A stranger's device may name any number: what a table counts with and shows has its bounds.
void bound(BattlePlayer &player) {
    const auto clamp = [](std::int32_t &points) { points = std::clamp(points, -kMostPoints, kMostPoints); };
    clamp(player.CurrentPoint);
    std::ranges::for_each(player.pointTaiwan, clamp);
    std::ranges::for_each(player.timesTaiwan, clamp);
    player.Level = std::clamp(player.Level, 0, LevelInfo::Global_Max_Level());
}

} // namespace

std::string BattleData::FilePath() {
    return ProjectPath::GetPersistentDataPath(folder + safeFileName(cipherName("record.resume_name")));
}

std::string BattleData::BackFilePath() {
    return ProjectPath::GetPersistentDataPath(folder + safeFileName(cipherName("record.backup_name")));
}

std::string BattleData::BugReportFilePath() {
    return ProjectPath::GetPersistentDataPath("BugReport.txt");
}

std::string BattleData::Replay_FilePath(const std::string &filename) {
    return ProjectPath::GetPersistentDataPath(filename);
}

std::string BattleData::write(const BattleDataInfo &record) {
    if (!record.playersAtDeal.empty() && !record.lastGame.ordering.empty()) {
        // Whoever plays the hand again settles it again.
        BattleDataInfo asDealt = record;
        asDealt.players = std::move(asDealt.playersAtDeal);
        asDealt.playersAtDeal.clear();
        return write(asDealt);
    }
    return AES256::AES_Encrypt(Base64Serialization::Serialize(record)) + marker();
}

BattleData::Read BattleData::read(std::string_view blob) {
    Read result;
    const std::string mark = marker();
    result.marked = blob.find(mark) != blob.npos;
    if (!result.marked) {
        result.error = "no match record";
        return result;
    }
    const auto plain = AES256::AES_Decrypt(StringExtension::replaced(blob, mark, ""));
    if (!plain) {
        result.error = plain.error();
        return result;
    }
    auto record = Base64Serialization::Deserialize<BattleDataInfo>(*plain);
    result.error = record ? fault(**record) : record.error();
    if (result.error.empty()) {
        result.record = *record;
        std::ranges::for_each(result.record->players, bound);
    }
    return result;
}

std::shared_ptr<BattleDataInfo> BattleData::finishedRecord() {
    auto record = std::make_shared<BattleDataInfo>();
    record->gameFinished = record->resultUploaded = true;
    return record;
}

BattleData::Read BattleData::load(const std::string &path) {
    finishSaving();
    const auto text = Files::current().read(path);
    if (!text)
        return {};
    Read stored = read(*text);
    Data = stored.record ? stored.record : finishedRecord();
    if (stored.marked && !stored.record)
        Debug::LogError("error: ", stored.error);
    return stored;
}

void BattleData::Init(bool isBugReport, bool LoadBackup) {
    const Read stored = load(isBugReport ? BugReportFilePath() : LoadBackup ? BackFilePath() : FilePath());
    if (stored.record || stored.error.empty())
        return;
    // A power cut may leave the resume file empty. The backup holds the same hand from its deal.
    if (!isBugReport && !LoadBackup && load(BackFilePath()).record)
        return;
    if (stored.marked)
        Save(); // so that the damaged record is not met again
}

bool BattleData::writeNow(Write write, const std::string &path) const {
    finishSaving();
    return Data && (Files::current().*write)(path, BattleData::write(*Data));
}

void BattleData::writeSoon(Write write, std::string path) {
    if (!Data)
        return;
    saving_.save(path, [record = *Data, write, path] { (Files::current().*write)(path, BattleData::write(record)); });
}

void BattleData::finishSaving() const {
    saving_.finish();
}

bool BattleData::Save() const {
    return writeNow(&Files::writeOften, logged("BattleData FilePath: ", FilePath()));
}

bool BattleData::Save_BackupData() const {
    return writeNow(&Files::write, logged("BattleData BackUPFilePath: ", BackFilePath()));
}

void BattleData::SaveSoon() {
    writeSoon(&Files::writeOften, logged("BattleData FilePath: ", FilePath()));
}

void BattleData::Save_BackupDataSoon() {
    writeSoon(&Files::write, logged("BattleData BackUPFilePath: ", BackFilePath()));
}

void BattleData::Reset() {
    if (!Data)
        Data = std::make_shared<BattleDataInfo>();
    Data->Reset();
}

void BattleData::Close() {
    if (!Data)
        return;
    Data->gameFinished = Data->resultUploaded = true;
    Save();
    Save_BackupData();
}

bool BattleData::Replay_Save() {
    if (!Data)
        return false;
    const DateTime now = DateTimeWithZoneHK::Now();
    Data->Save_Replay_Date = now.toText("yyyy/MM/dd．HH:mm");
    const std::string name = enumForm(Data->mjType) + "/" + now.toText("yyyyMMdd_HHmmss");
    return Files::current().write(Replay_FilePath(name), write(*Data));
}

void BattleData::Replay_PreLoad(const std::string &filename) {
    if (Files::current().exists(filename))
        Replay_Load(filename);
}

void BattleData::Replay_Load(const std::string &filename) {
    load(filename);
}

std::string BattleData::Save_Data_For_Send() const {
    return Data ? write(*Data) : std::string();
}

std::vector<std::string> BattleData::Save_Data_List_For_Send() const {
    std::string text = Save_Data_For_Send();
    const std::string mark = marker();
    text.resize(text.size() - std::min(text.size(), mark.size()));
    std::vector<std::string> pieces;
    for (std::size_t at = 0; at <= text.size(); at += kPieceSize)
        pieces.push_back(text.substr(at, kPieceSize));
    pieces.push_back(mark);
    return pieces;
}

void BattleData::Load_Data(std::string_view server_battle_data) {
    const Read sent = read(server_battle_data);
    if (sent.record)
        Data = sent.record;
    else if (!sent.marked)
        Data = finishedRecord();
    else
        Debug::LogError("error: ", sent.error);
}
