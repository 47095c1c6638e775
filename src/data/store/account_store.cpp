#include "data/store/account_store.h"

#include "base/files.h"
#include "base/log.h"
#include "data/records/outside_services.h"
#include "data/records/server_texts.h"
#include "foundation/core/aes256.h"
#include "foundation/core/alt_debug.h"
#include "foundation/core/base64_serialization.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/date_time.h"
#include "foundation/core/project_path.h"

#include <stdexcept>

using AltDebug::Debug;

RECORD_FIELDS(PlayerSave, PlayerId, Password, FacebookId, PlayerCountry, AppleuserId, Setting)

namespace {

// Empty, with the reason in the log, in a build without a key.
std::string enciphered(std::string_view text) {
    try {
        return AES256::AES_Encrypt(text);
    } catch (const std::runtime_error &error) {
        Log::error(std::string("the player's save: ") + error.what());
        return {};
    }
}

// Tells what takes the time while the game starts.
void logTime() {
    Debug::Log(DateTimeWithZoneHK::Now().toText("yyyyMMdd HH:mm:ss:fff"));
}

Result<std::shared_ptr<PlayerSave>> readSave(const std::string &path) {
    logTime();
    const auto file = Files::current().read(path);
    logTime();
    if (!file)
        return ReadError{"the file cannot be read"};
    const auto record = AES256::AES_Decrypt(*file);
    logTime();
    if (!record)
        return ReadError{record.error()};
    return Base64Serialization::Deserialize<PlayerSave>(*record);
}

} // namespace

PlayerSave PlayerSave::copy() const {
    PlayerSave own = *this;
    own.Setting = std::make_shared<UserSettingSave>(UserSettingSave::Parse(Setting->ToNetString()));
    return own;
}

void AccountStore::Init(std::int32_t server) {
    const bool isKeptInMemory = isUnsaved_ && Server == server;
    if (Server == kNoServer)
        saveName_.clear(); // settings that were saved before this must not hide the account
    Server = server;
    const std::string path = PlayerSaveFile(Server), legacy = PlayerSaveFile_Legacy_Android(Server);
    Debug::Log("PlayerSaveFile(Server)::", path);
    if (isKeptInMemory) {
        Save();
        settingsLoaded();
    } else if (Files::current().exists(path)) {
        Load();
    } else if (Files::current().exists(legacy)) {
        Load_Legacy_Android();
    } else {
        startFresh();
    }
    mission_text::ReadXml();
}

void AccountStore::startFresh() {
    PlayerSave fresh;
    fresh.PlayerId = -1;
    fresh.PlayerCountry = CurrentSave.PlayerCountry;
    fresh.Setting->chistyle = 1;
    CurrentSave = std::move(fresh);
    settingsLoaded();
}

const std::string &AccountStore::saveName(std::int32_t server) {
    const BuildSettings &settings = BuildSettings::current();
    if (saveName_.empty())
        saveName_ = safeFileName(enciphered(settings.text("save.name_start") + std::to_string(server) +
                                            settings.text("save.name_end")));
    return saveName_;
}

std::string AccountStore::PlayerSaveFile(std::int32_t Server_UID) {
    return ProjectPath::GetPersistentDataPath(saveName(Server_UID));
}

std::string AccountStore::PlayerSaveFile_Legacy_Android(std::int32_t Server_UID) {
    return ProjectPath::GetPersistentDataPathforLegacyAndroid(saveName(Server_UID));
}

void AccountStore::Load() { load(PlayerSaveFile(Server)); }
void AccountStore::Load_Legacy_Android() { load(PlayerSaveFile_Legacy_Android(Server)); }

void AccountStore::load(const std::string &path) {
    const auto save = readSave(path);
    isUnreadable_ = !save && path == PlayerSaveFile(Server);
    if (!save) {
        Log::warning("the player's save cannot be used: " + save.error());
        return;
    }
    CurrentSave = **save;
    if (!CurrentSave.Setting)
        CurrentSave.Setting = std::make_shared<UserSettingSave>();
    settingsLoaded();
    Debug::Log("Play Data Load():: ", CurrentSave.PlayerId);
}

bool AccountStore::makeRoom() {
    const std::string path = PlayerSaveFile(Server);
    if (isUnreadable_ && Files::current().exists(path))
        isUnreadable_ = !Files::current().move(path, path + "." + DateTimeWithZoneHK::Now().toText("yyyyMMddHHmmssfff"));
    return !isUnreadable_;
}

bool AccountStore::Save() {
    Saving = true;
    logTime();
    const PlayerSave own = CurrentSave.copy();
    logTime();
    const std::string text = enciphered(Base64Serialization::Serialize(own));
    const bool saved = !text.empty() && makeRoom() && Files::current().write(PlayerSaveFile(Server), text);
    isUnsaved_ = !saved;
    logTime();
    Saving = false;
    return saved;
}

bool AccountStore::SetPlayerInfo(std::shared_ptr<db_ply_info> ply_info) {
    if (!ply_info)
        return false;
    if (OutsideServices::Share)
        OutsideServices::Share->SetPlayerRegistrationDate(*ply_info);
    PlayerInfo = std::move(ply_info);
    if (PlayerInfo->PLY_ID <= 0)
        return false;
    if (lastPlayer_ != 0 && lastPlayer_ != PlayerInfo->PLY_ID)
        playerChanged();
    lastPlayer_ = PlayerInfo->PLY_ID;
    CurrentSave.PlayerId = PlayerInfo->PLY_ID;
    CurrentSave.Password = PlayerInfo->Password;
    return Save();
}

bool AccountStore::version_for_resume_check() const {
    return PlayerInfo && (PlayerInfo->LastLogin_version.empty() ||
                          PlayerInfo->LastLogin_version == BuildSettings::current().text("app.version"));
}

void AccountStore::ClearAllSave() {
    for (const std::string &name : Files::current().list(ProjectPath::GetPersistentDirectory()))
        Files::current().remove(ProjectPath::GetPersistentDataPath(name));
}
