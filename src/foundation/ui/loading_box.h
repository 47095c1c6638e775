// UI_LoadingBox: the box that blocks the screen and asks the player to wait. However often it was shown, one call of Close closes
// it. If it is shown again right after it was closed, it skips its opening tween, so that it does not flicker when several server
// calls follow each other.
#pragma once

#include "foundation/ui/dialog_box.h"

class UI_LoadingBox : public DialogBox {
public:
    static SharedInstance<UI_LoadingBox> Share;
    static inline float timeshowed_mix = 1; // the minimum time that the box stays open if Close asks for it, in seconds

    void Show(const std::string &titleText, const std::string &infoText);
    void Close(bool MixShow); // true: not before timeshowed_mix has passed
    void Close() override { Close(false); }

    void onCreate() override;
    void onFrame() override;

protected:
    const char *className() const override { return "UI_LoadingBox"; }

private:
    void AfterClose();
    Task CloseLater();
    float timeshowed = 0; // seconds since the last call of Show
    bool isCloseScheduled_ = false;
    double closeTime_ = -1;        // by World's clock
    float tweenFactorAtClose_ = 0; // how far the opening tween was
};
