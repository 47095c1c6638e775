// TweenNumber: counts the number that a label shows from one value to another.
#pragma once

#include "engine/scene/color_field.h"
#include "engine/scene/tween.h"
#include "engine/widgets/label.h"

class TweenNumber : public Tween {
public:
    int from = 0, to = 1000;
    bool prefix = false;     // writes a "+" before positive numbers
    bool color = false;      // colours the label by the sign of the number:
    Color czero, cpos, cneg; // for 0, positive and negative numbers

    // Starts counting from the number that the object's label shows at the moment.
    static TweenNumber *Begin(SceneObject &go, float duration, int number);
    std::string text() { return label() ? label()->text() : std::string(); }
    void setText(const std::string &text) {
        if (Label *shown = label())
            shown->setText(text);
    }

protected:
    void apply(float amount) override;

private:
    Label *label(); // the first one on the object or below it, or nullptr
    Ref<Label> label_;
};
