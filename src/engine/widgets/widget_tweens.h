// TweenAlpha: changes the opacity of a panel or a widget.
#pragma once

#include "engine/scene/tween.h"

class TweenAlpha : public Tween {
public:
    float from = 0, to = 1;

protected:
    void apply(float amount) override;
};
