#include "engine/widgets/button.h"

#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/widgets/collider.h"

#include <algorithm>
#include <cmath>

SCENE_FIELDS(Button, hoverSprite, pressedSprite, offSprite, pressScale)
SCENE_OPTIONAL(Button, target)
SCENE_PROPERTY(Button, normalColor, &Button::normalColor, &Button::setNormalColor)
SCENE_PROPERTY(Button, interactable, &Button::interactable, &Button::setInteractable)
SCENE_ELEMENT("button", "Sprite", "BoxCollider", "Button")

void Button::onCreate() {
    if (!target)
        target = component<Sprite>();
    if (target) {
        normalSprite_ = target->spriteName();
        if (normal_ == Color())
            normal_ = target->color();
    }
    restScale_ = object().localScale();
    ready_ = true;
    show();
}

void Button::setNormalColor(Color color) {
    normal_ = color;
    show();
}

void Button::setInteractable(bool interactable) {
    interactable_ = interactable;
    if (!interactable)
        held_ = false;
    show();
}

void Button::show() {
    if (!ready_ || !target)
        return;
    const std::string &wanted = !interactable_ ? offSprite : held_ ? pressedSprite : over_ ? hoverSprite : normalSprite_;
    target->setSpriteName(wanted.empty() ? normalSprite_ : wanted);
    const float light = !interactable_ ? 0.45f : held_ ? 0.8f : over_ && hoverSprite.empty() ? 1.15f : 1.0f;
    target->setColor({normal_.r * light, normal_.g * light, normal_.b * light, target->alpha()});
}

void Button::onClick() {
    if (interactable_)
        clicked();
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
    scale_ = 1;
    if (ready_)
        object().setLocalScale(restScale_);
    show();
}

void Button::onFrame() {
    const float wanted = held_ ? pressScale : 1;
    if (scale_ == wanted) {
        if (scale_ == 1)
            restScale_ = object().localScale();
        return;
    }
    const float step = static_cast<float>(World::current().time().realFrameSeconds) * 0.6f;
    scale_ = scale_ < wanted ? std::min(wanted, scale_ + step) : std::max(wanted, scale_ - step);
    object().setLocalScale(restScale_ * scale_);
}
