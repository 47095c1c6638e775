#include "foundation/ui/tween_number.h"

#include <algorithm>
#include <cstdlib>

SCENE_FIELDS(TweenNumber, from, to, prefix, color, czero, cpos, cneg)

Label *TweenNumber::label() {
    if (!label_)
        if (const auto found = object().componentsBelow<Label>(true); !found.empty())
            label_ = found.front();
    return label_;
}

TweenNumber *TweenNumber::Begin(SceneObject &go, float duration, int number) {
    TweenNumber *tween = go.component<TweenNumber>();
    if (!tween)
        tween = &go.add<TweenNumber>();
    tween->from = std::atoi(tween->text().c_str());
    tween->to = number;
    tween->duration = duration;
    tween->rewind();
    tween->playForward();
    return tween;
}

void TweenNumber::apply(float amount) {
    Label *shown = label();
    if (!shown)
        return;
    const int value = static_cast<int>(static_cast<float>(from) + static_cast<float>(to - from) * std::clamp(amount, 0.0f, 1.0f));
    shown->setText((prefix && value > 0 ? "+" : "") + std::to_string(value));
    if (color)
        shown->setColor(value == 0 ? czero : value < 0 ? cneg : cpos);
}
