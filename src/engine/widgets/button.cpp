#include "engine/widgets/button.h"

#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/widgets/collider.h"

#include <algorithm>

SCENE_FIELDS(Button, pressScale, rise)
SCENE_OPTIONAL(Button, target)
SCENE_PROPERTY(Button, normalColor, &Button::normalColor, &Button::setNormalColor)
SCENE_PROPERTY(Button, interactable, &Button::interactable, &Button::setInteractable)
SCENE_ELEMENT("button", "Sprite", "BoxCollider", "Button")

namespace {

// The ending of the sprite's name in each state, and the light on it when the atlas has no such sprite.
struct Look {
    const char *ending;
    float light;
};
constexpr Look kNormal{"", 1}, kFocus{"_focus", 1.2f}, kPressed{"_pressed", 0.8f}, kOff{"_off", 0.5f};
constexpr float kOffInside = 0.6f; // on what stands in a greyed button

constexpr float kScalePerSecond = 0.8f, kRiseSeconds = 0.15f;

} // namespace

void Button::onCreate() {
    if (!target)
        target = component<Sprite>();
    if (target && !normal_)
        normal_ = target->color();
    restScale_ = object().localScale();
    ready_ = true;
    show();
}

Color Button::normalColor() const {
    const Sprite *look = target ? target.get() : component<Sprite>();
    return normal_ ? *normal_ : look ? look->color() : Color();
}

void Button::setNormalColor(Color color) {
    normal_ = color;
    show();
}

void Button::setInteractable(bool interactable) {
    if (interactable == interactable_)
        return;
    const Ref<Button> self = this;
    onPress(false);
    if (!self)
        return;
    interactable_ = interactable;
    show();
}

void Button::show() {
    if (!ready_ || !target)
        return;
    const Look &look = !interactable_ ? kOff : held_ ? kPressed : over_ ? kFocus : kNormal;
    const bool hasPicture = target->setState(look.ending);
    target->setLight(!hasPicture ? look.light : interactable_ ? 1 : kOffInside);
    target->setColor(normalColor().withAlpha(target->alpha()));
}

void Button::onClick() {
    if (interactable_)
        clicked();
}

void Button::onDoubleClick() {
    if (interactable_)
        doubleClicked();
}

void Button::onPress(bool down) {
    if (!interactable_ || held_ == down)
        return;
    held_ = down;
    show();
    down ? pressed() : released();
}

void Button::onHover(bool over) {
    over_ = over;
    show();
}

void Button::onDisable() {
    over_ = false;
    if (held_)
        onPress(false);
    if (scale_ != 1)
        object().setLocalScale(restScale_);
    scale_ = 1;
    riseTo(0, kRiseSeconds);
    show();
}

// The button itself stays where it is: it would slip away from the pointer.
void Button::riseTo(float height, float seconds) {
    if (risen_ == height || !target || &target->object() == &object())
        return;
    const float step = rise * seconds / kRiseSeconds, risen = std::clamp(height, risen_ - step, risen_ + step);
    target->object().setLocalPosition(target->object().localPosition() + Vec3(0, risen - risen_, 0));
    risen_ = risen;
}

void Button::onFrame() {
    const auto seconds = static_cast<float>(World::current().time().realFrameSeconds);
    riseTo(over_ && interactable_ ? rise : 0, seconds);
    const float wanted = held_ ? pressScale : 1;
    if (scale_ == wanted)
        return;
    if (scale_ == 1)
        restScale_ = object().localScale();
    const float step = seconds * kScalePerSecond;
    scale_ = scale_ < wanted ? std::min(wanted, scale_ + step) : std::max(wanted, scale_ - step);
    object().setLocalScale(restScale_ * scale_);
}
