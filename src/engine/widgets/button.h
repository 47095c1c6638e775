// Button: answers presses, the pointer above it and the remote's focus with its look, and runs its list when clicked.
// The look is that of the sprite on its object, or of the one that `target` names; whatever stands in it is lit along.
//
//     <button name="Buy" sprite="accent" size="320 112"/>
//
// shows the sprites accent, accent_focus, accent_pressed and accent_off, as far as the atlas has them.
#pragma once

#include "engine/scene/event_list.h"
#include "engine/widgets/sprite.h"

#include <optional>

class Button : public Component {
public:
    EventList clicked, doubleClicked;
    EventList pressed, released; // for what happens while it is held

    // Its own colour in every state: at first its look's.
    Color normalColor() const;
    void setNormalColor(Color color);
    bool interactable() const { return interactable_; }
    void setInteractable(bool interactable); // off: greyed, no clicks
    bool isHeld() const { return held_; }
    bool hasFocus() const { return over_; } // the pointer's or the remote's

    float pressScale = 0.95f;
    float rise = 0; // units that a look of its own object goes up while the button has the focus
    Ref<Sprite> target;

    void onCreate() override;
    void onClick() override;
    void onDoubleClick() override;
    void onPress(bool down) override;
    void onHover(bool over) override;
    void onDisable() override;
    void onFrame() override;

private:
    void show(); // the look of the moment
    void riseTo(float height, float seconds);
    std::optional<Color> normal_;
    bool interactable_ = true, held_ = false, over_ = false, ready_ = false;
    float scale_ = 1, risen_ = 0;
    Vec3 restScale_{1};
};
