// Input: what fingers, mouse, keyboard and remote do, as it stands in the current frame. The window feeds it; a
// test feeds it through the very same calls. Places are pixels from the bottom left of the screen, y up.
#pragma once

#include "base/replaceable.h"
#include "engine/scene/math.h"

#include <array>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// Printable keys have the value of their character.
enum class KeyCode : int {
    None = 0, Backspace = 8, Tab = 9, Clear = 12, Return = 13, Pause = 19, Escape = 27, Space = 32, Delete = 127,
    Keypad0 = 256, KeypadPeriod = 266, KeypadDivide, KeypadMultiply, KeypadMinus, KeypadPlus, KeypadEnter = 271, KeypadEquals,
    UpArrow = 273, DownArrow = 274, RightArrow = 275, LeftArrow = 276, Insert, Home, End, PageUp, PageDown,
    F1 = 282, NumLock = 300, CapsLock, ScrollLock, RightShift, LeftShift, RightControl, LeftControl, RightAlt, LeftAlt,
    LeftMeta = 311, RightMeta, AltGr, Help = 315, Print, Break = 318, Menu,
    MouseButton0 = 323, JoystickButton0 = 330, Last = 499
};

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
    long long id = 0;
    Vec2 position{0}, movement{0};
    TouchPhase phase = TouchPhase::Began;
};

class Input : public Replaceable<Input> {
public:
    static constexpr long long kMouse = -1; // the touch that the mouse is while its first button is down

    // --- As it stands in this frame.
    bool wentDown(KeyCode key) const { return down_[index(key)]; }
    bool wentUp(KeyCode key) const { return up_[index(key)]; }
    bool isHeld(KeyCode key) const { return held_[index(key)]; }
    bool anyKeyWentDown() const { return anyDown_; } // mouse buttons and touches included
    bool keysLead() const { return keysLead_; }      // no finger or mouse has pressed anything since the last key
    bool isUsed() const { return isUsed_; }          // somebody is there: something moved, went down, is held or was typed

    // -1, 0 or 1, from arrows, D-pad or stick: as held, and as it went down in this frame.
    int horizontal() const { return axes_[0]; }
    int vertical() const { return axes_[1]; }
    int horizontalWentDown() const { return axesDown_[0]; }
    int verticalWentDown() const { return axesDown_[1]; }

    // Fingers and the mouse's button, the newest last. One that was let go is still here in that frame.
    const std::vector<Touch> &touches() const { return touches_; }
    Vec2 mouse() const { return mouse_; }
    float wheel() const { return wheel_; }

    // The device's keys are on its touch screen, as a phone's are: not where a laptop has such a screen beside its keyboard.
    bool typesOnScreen() const { return typesOnScreen_; }
    // Somebody is in the middle of a text, whether or not a field takes it.
    bool isWriting() const { return isWriting_; }
    // Text typed or pasted in this frame, and what an input method is still composing.
    const std::string &typed() const { return typed_; }
    std::string takeTyped() { return std::exchange(typed_, {}); }
    const std::string &composition() const { return composition_; }
    // Its field is left with what it shows: the method has to begin anew.
    std::string takeComposition() { return takenOver_ = std::exchange(composition_, {}); }
    // Somebody types at this place, in pixels: the window puts the input method's list there and opens the system's keyboard,
    // unless the game shows keys of its own.
    void wantText(std::optional<Vec2> place, bool hasOwnKeys = false) {
        textPlace_ = place;
        wantsKeyboard_ = place && !hasOwnKeys;
    }
    const std::optional<Vec2> &textPlace() const { return textPlace_; }
    bool wantsKeyboard() const { return wantsKeyboard_; }
    // Once more: the player may have closed it.
    void openKeyboard() { opensKeyboard_ = true; }
    // For the window.
    bool takeOpensKeyboard() { return std::exchange(opensKeyboard_, false); }
    std::string takeTakenOver() { return std::exchange(takenOver_, {}); }
    // For the window to put on the clipboard, and to type from there once what was copied before is on it.
    void copy(std::string text) { copied_ = std::move(text); }
    std::string takeCopied() { return std::exchange(copied_, {}); }
    void paste() { pastes_ = true; }
    bool takePastes() { return std::exchange(pastes_, false); }

    int screenWidth() const { return width_; }
    int screenHeight() const { return height_; }

    // --- What happened; the window or a test tells it before the frame begins.
    void setScreen(int width, int height);
    void setTypesOnScreen(bool typesOnScreen) { typesOnScreen_ = typesOnScreen; }
    void key(KeyCode key, bool down);
    void axis(int which, float value); // 0 horizontal, 1 vertical
    void moveMouse(Vec2 position);
    void mouseButton(int button, bool down);
    void turnWheel(float steps) { nextWheel_ += steps; }
    void touch(long long id, TouchPhase phase, Vec2 position);
    void text(std::string_view typed);
    void compose(std::string_view text) { composition_ = text; }
    // The player has pressed a key that the game shows, or pastes: it comes before all that still waits.
    void keyOnScreen(std::string_view typed);
    void keyOnScreen(KeyCode key);

    // Takes over what happened since the last frame. A press has a frame of its own, in which it stands where it began; its
    // way and its end come later. So does each key: an arrow and a quick Enter behind it are two presses, in their order.
    // Only letters come as they are typed, many in a long frame; what stands before or behind another key stays there.
    void beginFrame();
    // The window is no longer in front: whatever is held is let go, and touches come to nothing.
    void releaseAll();

private:
    static std::size_t index(KeyCode key) { return static_cast<std::size_t>(key) < 500 ? static_cast<std::size_t>(key) : 0; }
    struct Event {
        bool isTouch = false;
        std::size_t key = 0;
        bool down = false;
        Touch touch = {};
        std::string typed = {}; // text is no key
    };
    bool apply(const Event &event); // false: it belongs to the next frame
    bool press(std::size_t key, bool down);
    bool standsBeside(std::size_t key) const;
    bool isLetter(std::size_t key) const;
    bool apply(const Touch &told);
    void updateAxes();

    std::vector<Event> waiting_;
    std::ptrdiff_t onScreen_ = 0; // of these, from keys that the game showed in this frame
    std::array<bool, 500> held_{}, down_{}, up_{};
    std::array<float, 2> stick_{};
    std::array<int, 2> axes_{}, axesDown_{};
    std::vector<Touch> touches_;
    Vec2 mouse_{0}, nextMouse_{0};
    float wheel_ = 0, nextWheel_ = 0;
    std::string typed_, composition_, takenOver_, copied_;
    std::optional<Vec2> textPlace_;
    int width_ = 1920, height_ = 1080;
    bool anyDown_ = false, keysLead_ = true, isUsed_ = false, isWriting_ = false, typesOnScreen_ = false, wantsKeyboard_ = false, opensKeyboard_ = false, pastes_ = false;
};
