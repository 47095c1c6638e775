#include "table/turn/table_input.h"

#include "engine/widgets/widget_system.h"
#include "foundation/ui/ui_config.h"

void TableInput::frame() {
    const Input &input = Input::current();
    if (isRelease())
        isHolding_ = false;
    else
        keyControl = false;
    if (input.horizontalWentDown() != 0 || input.verticalWentDown() != 0 || UI_Config::confirmWentDown(input))
        keyControl = true;
}

bool TableInput::isClick() const {
    const Input &input = Input::current();
    const WidgetSystem *widgets = WidgetSystem::current();
    return (input.touches().size() == 1 || input.mouseHeld()) && !(widgets && widgets->tookPointer());
}

bool TableInput::isRelease() const {
    const Input &input = Input::current();
    return input.touches().empty() && !input.mouseHeld();
}

Vec2 TableInput::pointer() const {
    const Input &input = Input::current();
    return input.touches().empty() ? input.mouse() : input.touches().front().position;
}

bool TableInput::goNext() {
    if (isHolding_)
        return false;
    return isHolding_ = keyControl ? std::exchange(keyConfirm, false) : isClick();
}
