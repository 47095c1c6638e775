#include "table/turn/table_input.h"

#include "engine/widgets/widget_system.h"
#include "foundation/ui/ui_config.h"

#include <algorithm>

void TableInput::frame() {
    const Input &input = Input::current();
    const WidgetSystem *widgets = WidgetSystem::current();
    canceled_ = false;
    hand_.frame();
    std::vector<Press> before = std::exchange(presses_, {});
    for (const Touch &touch : input.touches()) {
        const bool begins = touch.phase == TouchPhase::Began;
        if (begins)
            keyControl = false;
        if (widgets && widgets->tookPointer(touch.id))
            continue;
        const auto own = std::ranges::find(before, touch.id, &Press::id);
        if (touch.phase == TouchPhase::Canceled) {
            canceled_ |= own != before.end();
            continue;
        }
        presses_.push_back(!begins && own != before.end() ? *own : Press{touch.id, begins ? ++count_ : 0, {}, false, !begins});
        presses_.back().place = touch.position;
    }
    if (input.horizontalWentDown() != 0 || input.verticalWentDown() != 0 || UI_Config::confirmWentDown(input))
        keyControl = true;
}

void TableInput::asks(const Question &question) {
    keyConfirm = false; // whoever could not take it, like a locked hand, never does
    if (std::exchange(question_, question) != question)
        hand_.asksAnew();
}

void TableInput::findPointing(const std::function<bool(Vec2)> &isOnHand) {
    const bool several = presses_.size() > 1;
    for (Press &press : presses_)
        press.rests = (press.rests || several) && !isOnHand(press.place);
    const bool two = std::ranges::count(presses_, false, &Press::rests) > 1;
    pointing_ = presses_.size();
    for (std::size_t i = 0; i < presses_.size(); ++i)
        if (!presses_[i].rests) {
            presses_[i].idle |= two;
            pointing_ = i;
        }
}

void TableInput::idlePresses() {
    for (Press &press : presses_)
        press.idle = true;
}

void TableInput::beginStep() {
    usedUp_ = count_;
    keyConfirm = false;
    hand_.asksAnew();
}

bool TableInput::goNext() {
    if (keyControl)
        return std::exchange(keyConfirm, false);
    if (!newest() || newest()->number <= usedUp_)
        return false;
    usedUp_ = newest()->number;
    return isMeant();
}
