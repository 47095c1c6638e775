// Timerv3: the menu's free coins. The server says when the next ones are due and how many are left today; the button shows
// a countdown, that it was all for today, or that they are ready.
#pragma once

#include "connection/connection_manager.h"
#include "engine/widgets/label.h"
#include "foundation/ui/ui_control.h"

class Timerv3 : public UI_Control {
public:
    Ref<Label> Timer;
    Ref<Button> MenuBotton_GetFree;
    Ref<SceneObject> ReadyMark;        // shown while there is something to take
    Ref<SceneObject> FreeCoinsCaption; // otherwise the timer stands in its place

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
    void watchVideo();
    bool finish = false; // a claim is possible
};
