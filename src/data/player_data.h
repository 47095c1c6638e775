// PlayerData: the store of the signed-in player (see data/store/player_store.h for what it holds), as the
// long-lived object that every screen, request and table reaches through Share.
#pragma once

#include "data/store/player_store.h"
#include "engine/scene/share.h"
#include "foundation/ui/user_setting.h"

class PlayerData : public Component, public PlayerStore, public SettingStore {
public:
    static SharedInstance<PlayerData> Share;

    void onCreate() override;
    void onDestroy() override;
    void onPause(bool) override { SaveAgain(); }
    void onQuit() override { SaveAgain(); }

    // The settings live in the save.
    SettingRecord currentSetting() override { return CurrentSave.Setting; }
    void putSetting(SettingRecord setting) override;
    void saveSetting() override { Save(); }

protected:
    void settingsLoaded() override;

private:
    Task keepSaved();
};
