#include "data/player_data.h"

#include "engine/scene/scene_class.h"

SCENE_CLASS(PlayerData)

SharedInstance<PlayerData> PlayerData::Share{"PlayerData"};

void PlayerData::onCreate() {
    if (!Share.registerFirst(*this))
        return;
    SettingStore::Share = this;
    start(keepSaved());
}

// The disk may have room again.
Task PlayerData::keepSaved() {
    constexpr double kPause = 30;
    for (;;) {
        co_await seconds(kPause);
        SaveAgain();
    }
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
    UserSetting *settings = UserSetting::Share;
    if (!settings)
        return;
    if (isFresh()) // whoever has no save yet goes on in the language of the start
        CurrentSave.Setting->set_language(settings->setting()._ownLanguage());
    settings->LoadSetting();
}
