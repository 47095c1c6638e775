#include "foundation/ui/loading_box.h"

#include "engine/scene/world.h"
#include "foundation/core/alt_debug.h"

SCENE_CLASS(UI_LoadingBox)

SharedInstance<UI_LoadingBox> UI_LoadingBox::Share{"UI_LoadingBox"};

void UI_LoadingBox::onCreate() {
    if (Share.registerFirst(*this))
        setUp();
}

// Opens the box, or changes its text if it is open. If it was closed a moment ago, the opening tween continues where it was then.
void UI_LoadingBox::Show(const std::string &titleText, const std::string &infoText) {
    Title_text->setText(titleText);
    Info_text->setText(infoText);
    AltDebug::Debug::Log("UI_LoadingBox::Show");
    constexpr double kMaxPause = 0.1; // seconds
    const bool wasJustClosed = !IsOpen() && World::current().time().realNow - closeTime_ < kMaxPause;
    showWithTween();
    if (wasJustClosed && Tween)
        Tween->setFactor(tweenFactorAtClose_);
    timeshowed = 0;
    isCloseScheduled_ = false;
}

void UI_LoadingBox::onFrame() {
    timeshowed += static_cast<float>(World::current().time().frameSeconds);
}

// Closes the box at once or, with MixShow, after it has been open for the minimum time timeshowed_mix.
void UI_LoadingBox::Close(bool MixShow) {
    if (!object().active() || isCloseScheduled_)
        return;
    isCloseScheduled_ = MixShow;
    if (MixShow)
        start(CloseLater());
    else
        AfterClose();
}

Task UI_LoadingBox::CloseLater() {
    if (timeshowed < timeshowed_mix)
        co_await seconds(timeshowed_mix - timeshowed);
    if (isCloseScheduled_) // false if the box has been shown again meanwhile
        AfterClose();
}

void UI_LoadingBox::AfterClose() {
    AltDebug::Debug::Log("UI_LoadingBox::AfterClose");
    isCloseScheduled_ = false;
    closeTime_ = World::current().time().realNow;
    tweenFactorAtClose_ = Tween ? Tween->factor() : 1;
    hideAtOnce();
}
