#include "foundation/ui/quick_hand.h"

#include "engine/scene/world.h"
#include "engine/widgets/widget_touches.h"
#include "foundation/ui/loading_box.h"
#include "foundation/ui/ui_config.h"

#include <algorithm>
#include <utility>

double QuickHand::now() {
    return World::current().time().watchedNow;
}

void QuickHand::frame() {
    if (const UI_LoadingBox *box = UI_LoadingBox::Share; std::exchange(waits_, box && box->IsOpen()) && !waits_) {
        asksAnew();
        interrupt();
    }
    const Input &input = Input::current();
    if (input.isWriting())
        wroteAt_ = now();
    const bool confirms = UI_Config::confirmWentDown(input);
    if (confirms || std::ranges::find(input.touches(), TouchPhase::Began, &Touch::phase) != input.touches().end())
        isQuick_ = now() - std::exchange(pressedAt_, now()) < WidgetTouches::kQuickHand;
    writesOn_ = confirms && now() - wroteAt_ < WidgetTouches::kQuickHand;
}

bool QuickHand::isMeant() const {
    return !writesOn_ && (!isQuick_ || now() - askedAt_ >= WidgetTouches::kSeen);
}
