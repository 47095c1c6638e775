// The shop's first tab: coins that are free every now and then, for a video or without one.
#pragma once

#include "data/records/account_records.h"
#include "engine/widgets/label.h"
#include "foundation/core/date_time.h"
#include "foundation/ui/ui_drag_panel.h"

#include <functional>

// Counts down to a time of the game clock and writes the minutes that are left.
class db_ply_freegifttimer_Monotimer : public Component {
public:
    Ref<Label> TimeLabel, ItemNameLabel, ItemTragetAmountLabel;
    Ref<SceneObject> ReadyTag; // hangs there while nothing has to be waited for
    using OnUpdate = std::function<void(TimeSpan left)>;

    void SetFreeGiftTimer(std::shared_ptr<db_ply_freegifttimer> db_gift, OnUpdate onUpdate, std::function<void()> onTimeUp);
    void SetExpireDate(DateTime date, std::function<void()> callback);
    void SetExpireDate(double seconds, std::function<void()> callback);
    TimeSpan GetTimeSpan() const; // 0 once the time has come
    double GetTimeSpanInSecond() const;

    void onFrame() override;

private:
    void UpdateLabel();
    DateTime ExpireDate_;
    std::function<void()> onTimeUp_;
    OnUpdate onUpdate_;
    bool IsTimeUp_ = true;
};

class UI_ShopDragon_Panel : public UI_DragPanel {
public:
    Ref<Button> Button_Dragon;
    Ref<db_ply_freegifttimer_Monotimer> timer;

    Task Show() override;
    void Button_Dragon_OnClick();

private:
    void SetUpFreeItemTimer();
    void watchVideo();
    void SendRequestToServer_ConnectServer_ClaimDailyFreeCoin();
    void AdmobExchangeItem(bool success);
};
