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
constexpr std::size_t kMaxLogSize = 16 << 10; // bytes; a real round needs 2 KB

// Returns a text from the build settings in encrypted form. The names of the record files and the marker are made in this way.
std::string encryptedSetting(std::string_view setting) {
    return AES256::AES_Encrypt(BuildSettings::current().text(setting));
}

std::string marker() {
    return encryptedSetting("record.marker");
}

// Logs a path with its label, and returns the path.
std::string logPath(const char *label, std::string path) {
    Debug::Log(label, path);
    return path;
}

// Returns what is wrong with the contents of a decoded record, or an empty text.
std::string findError(const BattleDataInfo &record) {
    const int variant = static_cast<int>(record.mjType);
    if (variant < static_cast<int>(MJ_TYPE::None) || variant > static_cast<int>(MJ_TYPE::CHINA))
        return "unknown variant";
    if (!record.players.empty() && record.players.size() != 4)
        return "not four players";
    const GameRecord &round = record.lastGame;
    const bool isValidRound = round.numRound >= 0 && round.numRound <= 16 && round.numDealer >= 0 && round.numDealer <= Rule::maxNumDealer;
    if (!isValidRound || round.startDealer < 0 || round.startDealer > 3)
        return "invalid round or dealer";
    // The serialized format stores equal objects only once, so a small file could contain one long message thousands of times.
    // Empty messages also take time to handle, so each message counts 8 bytes more than it has.
    std::size_t logSize = 8 * round.playerActions.size();
    for (const PlayerAction &action : round.playerActions)
        logSize += action.gamelog.size();
    if (logSize > kMaxLogSize)
        return "too many actions";
    // The wall contains each tile once. It is empty if no round has been dealt yet.
    const std::size_t wallSize = hasFlowers(record.mjType) ? 144 : 136;
    std::vector<std::uint8_t> wall = round.ordering;
    if (!wall.empty() && wall.size() != wallSize)
        return "invalid wall";
    std::sort(wall.begin(), wall.end());
    for (std::size_t i = 0; i < wall.size(); ++i)
        if (wall[i] != i)
            return "invalid wall";
    return {};
}

// Limits numbers that may come from another player's device. Very large ones would overflow when the table adds to them.
void limitNumbers(BattlePlayer &player) {
    const auto clamp = [](std::int32_t &points) { points = std::clamp(points, -kMaxPoints, kMaxPoints); };
    clamp(player.CurrentPoint);
    std::ranges::for_each(player.pointTaiwan, clamp);
    std::ranges::for_each(player.timesTaiwan, clamp);
    player.Level = std::clamp(player.Level, 0, LevelInfo::Global_Max_Level());
}

} // namespace

std::string BattleData::FilePath() {
    return ProjectPath::GetPersistentDataPath(folder + safeFileName(encryptedSetting("record.resume_name")));
}

std::string BattleData::BackFilePath() {
    return ProjectPath::GetPersistentDataPath(folder + safeFileName(encryptedSetting("record.backup_name")));
}

std::string BattleData::BugReportFilePath() {
    return ProjectPath::GetPersistentDataPath("BugReport.txt");
}

std::string BattleData::Replay_FilePath(const std::string &filename) {
    return ProjectPath::GetPersistentDataPath(filename);
}

// Returns the match record as text: encrypted, and with the marker at its end. decode() reads it.
std::string BattleData::encode(const BattleDataInfo &record) {
    if (!record.playersAtDeal.empty() && !record.lastGame.ordering.empty()) {
        // The round has ended, and its result is already in the points. Playing it back settles it again, so the points from before
        // the round are stored.
        BattleDataInfo asDealt = record;
        asDealt.players = std::move(asDealt.playersAtDeal);
        asDealt.playersAtDeal.clear();
        return encode(asDealt);
    }
    return AES256::AES_Encrypt(Base64Serialization::Serialize(record)) + marker();
}

// Decrypts a match record and checks it, because it may come from another player's device. Every record ends with the same marker, so a
// text without the marker is something else.
BattleData::DecodeResult BattleData::decode(std::string_view text) {
    DecodeResult result;
    const std::string mark = marker();
    result.hasMarker = text.find(mark) != text.npos;
    if (!result.hasMarker) {
        result.error = "not a match record";
        return result;
    }
    const auto plain = AES256::AES_Decrypt(StringExtension::replaced(text, mark, ""));
    if (!plain) {
        result.error = plain.error();
        return result;
    }
    auto record = Base64Serialization::Deserialize<BattleDataInfo>(*plain);
    result.error = record ? findError(**record) : record.error();
    if (result.error.empty()) {
        result.record = *record;
        std::ranges::for_each(result.record->players, limitNumbers);
    }
    return result;
}

std::shared_ptr<BattleDataInfo> BattleData::finishedRecord() {
    auto record = std::make_shared<BattleDataInfo>();
    record->gameFinished = record->resultUploaded = true;
    return record;
}

// Loads a file into `Data`. If it contains no valid record, `Data` becomes a finished match, so that there is nothing to resume.
BattleData::DecodeResult BattleData::load(const std::string &path) {
    waitForSaving();
    const auto text = Files::current().read(path);
    if (!text)
        return {};
    DecodeResult stored = decode(*text);
    Data = stored.record ? stored.record : finishedRecord();
    if (stored.hasMarker && !stored.record) // without the marker at its end, the file was no match record in the first place
        Debug::LogError("damaged match record: ", stored.error);
    return stored;
}

// Loads the interrupted match: usually from the resume file, which is written during a round. `isBugReport` and `LoadBackup` choose
// another file. If there is no valid record, the match counts as finished, so that there is nothing to resume.
void BattleData::Init(bool isBugReport, bool LoadBackup) {
    const DecodeResult stored = load(isBugReport ? BugReportFilePath() : LoadBackup ? BackFilePath()
                                                                                    : FilePath());
    if (stored.record || stored.error.empty()) // loaded, or there is no file
        return;
    // A power cut can leave the resume file empty. The backup contains the same round as it was dealt.
    if (!isBugReport && !LoadBackup && load(BackFilePath()).record)
        return;
    // load() has put an empty, finished match in the place of the damaged record. Saves that in the resume file, so that the damage is only
    // reported once. A file without the marker that ends every match record is something else, and does not cause this.
    if (stored.hasMarker)
        Save();
}

bool BattleData::writeNow(WriteFunction write, const std::string &path) const {
    waitForSaving();
    return Data && (Files::current().*write)(path, BattleData::encode(*Data));
}

void BattleData::writeInBackground(WriteFunction write, std::string path) {
    if (!Data)
        return;
    saving_.save(path, [record = *Data, write, path] { (Files::current().*write)(path, BattleData::encode(record)); });
}

void BattleData::waitForSaving() const {
    saving_.waitUntilSaved();
}

bool BattleData::Save() const {
    return writeNow(&Files::writeWithoutSync, logPath("BattleData FilePath: ", FilePath()));
}

bool BattleData::Save_BackupData() const {
    return writeNow(&Files::write, logPath("BattleData BackUPFilePath: ", BackFilePath()));
}

void BattleData::saveInBackground() {
    writeInBackground(&Files::writeWithoutSync, logPath("BattleData FilePath: ", FilePath()));
}

void BattleData::saveBackupInBackground() {
    writeInBackground(&Files::write, logPath("BattleData BackUPFilePath: ", BackFilePath()));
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

// Saves the match record, with the current round, as a replay. Its file is named after the time, in a folder for each variant.
bool BattleData::Replay_Save() {
    if (!Data)
        return false;
    const DateTime now = DateTimeWithZoneHK::Now();
    Data->Save_Replay_Date = now.toText("yyyy/MM/dd．HH:mm");
    const std::string name = toText(Data->mjType) + "/" + now.toText("yyyyMMdd_HHmmss");
    return Files::current().write(Replay_FilePath(name), encode(*Data));
}

void BattleData::Replay_PreLoad(const std::string &filename) {
    if (Files::current().exists(filename))
        Replay_Load(filename);
}

void BattleData::Replay_Load(const std::string &filename) {
    load(filename);
}

std::string BattleData::Save_Data_For_Send() const {
    return Data ? encode(*Data) : std::string();
}

// Returns the text of Save_Data_For_Send in pieces. The marker is the last one, and the piece before it can be empty.
std::vector<std::string> BattleData::Save_Data_List_For_Send() const {
    std::string text = Save_Data_For_Send();
    const std::string mark = marker();
    text.resize(text.size() - std::min(text.size(), mark.size()));
    std::vector<std::string> pieces;
    for (std::size_t offset = 0; offset <= text.size(); offset += kPieceSize)
        pieces.push_back(text.substr(offset, kPieceSize));
    pieces.push_back(mark);
    return pieces;
}

// Replaces the match record by the one that the game server has stored for the player.
void BattleData::Load_Data(std::string_view server_battle_data) {
    const DecodeResult received = decode(server_battle_data);
    if (received.record)
        Data = received.record;
    else if (!received.hasMarker)
        Data = finishedRecord(); // the server has none, so there is nothing to resume
    else
        Debug::LogError("damaged match record: ", received.error);
}
