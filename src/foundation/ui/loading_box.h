// UI_LoadingBox: the wait box over everything. Any show opens it, one close takes it down; a close may ask that it has
// been seen for at least a second. Calls that follow each other at once are one wait to the player: the box does not pop up
// anew for each of them.
#pragma once

#include "foundation/ui/dialog_box.h"

class UI_LoadingBox : public DialogBox {
public:
    static SharedInstance<UI_LoadingBox> Share;
    static inline float timeshowed_mix = 1;

    void Show(const std::string &titleText, const std::string &infoText);
    void Close(bool MixShow);
    void Close() override { Close(false); }

    void onCreate() override;
    void onFrame() override;

protected:
    const char *className() const override { return "UI_LoadingBox"; }

private:
    void AfterClose();
    Task CloseLater();
    float timeshowed = 0;
    bool waitClose_ = false;
    double closedAt_ = -1;
    float stoodAt_ = 0; // its tween, when it closed
};
