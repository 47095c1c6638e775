#include "data/player_data.h"

#include "engine/scene/scene_class.h"

SCENE_CLASS(PlayerData)

SharedInstance<PlayerData> PlayerData::Share{"PlayerData"};

void PlayerData::onCreate() {
    if (Share.registerFirst(*this))
        SettingStore::Share = this;
}

void PlayerData::onDestroy() {
    if (SettingStore::Share == this)
        SettingStore::Share = nullptr;
}

void PlayerData::putSetting(SettingRecord setting) {
    if (setting)
        CurrentSave.Setting = std::move(setting);
}

void PlayerData::settingsLoaded() {
    if (UserSetting *settings = UserSetting::Share)
        settings->LoadSetting();
}
