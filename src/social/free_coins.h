// UI_ShopDragon_Panel: the shop's first tab, where the player can collect free coins at regular intervals, in some versions of the game
// after watching a video.
#pragma once

#include "data/records/account_records.h"
#include "engine/widgets/label.h"
#include "foundation/core/date_time.h"
#include "foundation/ui/ui_drag_panel.h"

#include <functional>

// Counts down to the time when the next free coins are available, and shows the remaining minutes.
class db_ply_freegifttimer_Monotimer : public Component {
public:
    Ref<Label> TimeLabel, ItemNameLabel, ItemTragetAmountLabel;
    Ref<SceneObject> ReadyTag; // visible when the time is up
    using OnUpdate = std::function<void(TimeSpan remaining)>;

    void SetFreeGiftTimer(std::shared_ptr<db_ply_freegifttimer> db_gift, OnUpdate onUpdate, std::function<void()> onTimeUp);
    void SetExpireDate(DateTime date, std::function<void()> callback);
    void SetExpireDate(double seconds, std::function<void()> callback);
    TimeSpan GetTimeSpan() const; // the remaining time; 0 when the time is up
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
    void onFrame() override;
    void Button_Dragon_OnClick();

private:
    void SetUpFreeItemTimer();
    void collectAfterVideo();
    void SendRequestToServer_ConnectServer_ClaimDailyFreeCoin();
    void AdmobExchangeItem(bool success);
    std::shared_ptr<db_ply_freegifttimer> status_; // what the timer shows
};
