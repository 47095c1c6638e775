// Tweens of what widgets have: opacity (a panel's or a widget's), colour and width.
#pragma once

#include "engine/graphics/color.h"
#include "engine/scene/tween.h"

class TweenAlpha : public Tween {
public:
    float from = 0, to = 1;

protected:
    void apply(float amount) override;
};

class TweenColor : public Tween {
public:
    Color from, to;

protected:
    void apply(float amount) override;
};

class TweenWidth : public Tween {
public:
    float from = 100, to = 100;

protected:
    void apply(float amount) override;
};
