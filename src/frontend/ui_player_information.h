// UI_PlayerInformation: shows the player's name, highest level and balances above every window of the main menu. It refreshes them
// every second.
#pragma once

#include "engine/widgets/label.h"
#include "engine/widgets/scroll_bar.h"
#include "foundation/ui/ui_control.h"

class UI_PlayerInformation : public UI_Control {
public:
    Ref<Label> Information_PlayerName_Lanel, Information_PlayerLevel_Lanel, Information_PlayerCoin_Lanel, Information_PlayerGold_Lanel,
        Information_PlayerPocket_Lanel, Information_PlayerPocketB_Lanel;
    Ref<ProgressBar> PlayerExp; // towards the next level
    Ref<Sprite> Portrait;
    Ref<SceneObject> PatternTips, OtherBalances;

    void onCreate() override { Refesh(); }
    Task Show() override;
    void Refesh();

private:
    void showLevel();
    Task RefeshTimer(float t);
};
