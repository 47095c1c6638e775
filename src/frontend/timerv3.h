// Timerv3: the button for the free coins in the main menu. It shows how long the player has to wait for the next coins, that they
// can be collected, or that the player has had all coins of the day.
#pragma once

#include "connection/connection_manager.h"
#include "engine/widgets/label.h"
#include "foundation/ui/ui_control.h"

class Timerv3 : public UI_Control {
public:
    Ref<Label> Timer;
    Ref<Button> MenuBotton_GetFree;
    Ref<SceneObject> ReadyMark;        // visible while coins can be collected
    Ref<SceneObject> FreeCoinsCaption; // likewise; otherwise the timer is shown in its place

    void onCreate() override;
    void onStart() override;
    void onFrame() override;
    void SendRequestToServer_ConnectServer_GetFreeGiftStatus();
    void GetFreeGiftStatus_callback(bool success);
    void RefeshTimer_2();
    void MenuBotton_GetFree_Onclick_A();
    void SendRequestToServer_ConnectServer_ClaimDailyFreeCoin();
    void AdmobExchangeItem(bool success);

private:
    void collectCoins();
    bool canCollect = false;
};
