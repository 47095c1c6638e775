// TweenNumber: counts the number that a label shows from one value to another.
#pragma once

#include "engine/scene/color_field.h"
#include "engine/scene/tween.h"
#include "engine/widgets/label.h"

class TweenNumber : public Tween {
public:
    int from = 0, to = 1000;
    bool prefix = false; // a "+" before what is above 0
    bool color = false;  // the label's colour tells the sign
    Color czero, cpos, cneg;

    // From the number that the object's label shows now.
    static TweenNumber *Begin(SceneObject &go, float duration, int number);
    std::string text() { return label() ? label()->text() : std::string(); }
    void setText(const std::string &text) {
        if (Label *shown = label())
            shown->setText(text);
    }

protected:
    void apply(float amount) override;

private:
    Label *label();
    Ref<Label> label_;
};
