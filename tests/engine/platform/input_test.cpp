#include "engine/platform/input.h"

#include <gtest/gtest.h>

namespace {

// A key or finger can go down and up again between two frames. If both arrived in the same frame, the press would be overlooked.
TEST(InputTest, APressWithinOneFrameEndsInTheNextFrame) {
    Input input;
    input.key(KeyCode::Space, true);
    input.key(KeyCode::Space, false);
    input.touch(4, TouchPhase::Began, {10, 20});
    input.touch(4, TouchPhase::Ended, {10, 20});

    input.beginFrame();
    EXPECT_TRUE(input.wentDown(KeyCode::Space) && input.isHeld(KeyCode::Space) && input.anyKeyWentDown());
    input.beginFrame();
    EXPECT_TRUE(input.wentUp(KeyCode::Space) && !input.isHeld(KeyCode::Space) && !input.wentDown(KeyCode::Space));
    ASSERT_EQ(input.touches().size(), 1u);
    EXPECT_EQ(input.touches()[0].phase, TouchPhase::Began); // after the key was released, as in the order of the events
    input.beginFrame();
    ASSERT_EQ(input.touches().size(), 1u);
    EXPECT_EQ(input.touches()[0].phase, TouchPhase::Ended);
    input.beginFrame();
    EXPECT_TRUE(input.touches().empty());
    EXPECT_FALSE(input.anyKeyWentDown());
}

TEST(InputTest, ANewTouchCancelsAnEarlierOneWhoseEndWasLost) {
    Input input;
    input.touch(1, TouchPhase::Began, {0, 0});
    input.beginFrame();
    input.touch(1, TouchPhase::Began, {50, 0});
    input.key(KeyCode::Return, true);
    input.beginFrame();
    EXPECT_EQ(input.touches().at(0).phase, TouchPhase::Canceled);
    input.beginFrame();
    EXPECT_EQ(input.touches().at(0).phase, TouchPhase::Began);
    EXPECT_TRUE(input.wentDown(KeyCode::Return)); // in the same frame as the touch before it
    input.touch(1, TouchPhase::Moved, {60, 5});
    input.touch(1, TouchPhase::Moved, {70, 5});
    input.beginFrame();
    EXPECT_EQ(input.touches().at(0).movement, Vec2(20, 5)); // from (50, 0) to (70, 5)
}

// horizontal() and vertical() return -1, 0 or 1. The functions that end in WentDown only do so in the first frame.
TEST(InputTest, ReportsDirectionsOfKeysAndStickOncePerPress) {
    Input input;
    const auto frame = [&input] {
        input.beginFrame();
        return std::array{input.horizontal(), input.horizontalWentDown(), input.vertical(), input.verticalWentDown()};
    };
    using Axes = std::array<int, 4>;
    input.key(KeyCode::LeftArrow, true);
    input.axis(1, 0.9f); // the stick's vertical axis
    EXPECT_EQ(frame(), (Axes{-1, -1, 1, 1}));
    input.axis(1, 0.6f);
    EXPECT_EQ(frame(), (Axes{-1, 0, 1, 0}));
    input.axis(1, -0.2f); // too close to the centre
    input.key(KeyCode::LeftArrow, false);
    EXPECT_EQ(frame(), (Axes{0, 0, 0, 0}));
}

// The game ignores a confirm key in the middle of a text.
TEST(InputTest, TellsTypingFromOtherKeys) {
    Input input;
    const auto isTypingAfter = [&](KeyCode key) {
        input.key(key, true);
        input.beginFrame();
        const bool isTyping = input.isTyping();
        input.key(key, false);
        input.beginFrame();
        return isTyping;
    };
    const auto letter = static_cast<KeyCode>('c');
    EXPECT_TRUE(isTypingAfter(letter));
    EXPECT_FALSE(isTypingAfter(KeyCode::Return));
    EXPECT_FALSE(isTypingAfter(KeyCode::UpArrow));
    for (const KeyCode control : {KeyCode::LeftControl, KeyCode::RightControl}) {
        input.key(control, true);
        EXPECT_FALSE(isTypingAfter(letter)) << "a shortcut types nothing";
        input.key(control, false);
        input.beginFrame();
    }
    input.compose("ni"); // the start of a word in an input method
    input.beginFrame();
    EXPECT_TRUE(input.isTyping());
}

// The game shows the focus pointer only while the player uses keys.
TEST(InputTest, TellsKeysFromTouchesAndMouseButtons) {
    Input input;
    input.key(KeyCode::DownArrow, true);
    input.beginFrame();
    EXPECT_TRUE(input.lastPressWasKey());
    input.touch(1, TouchPhase::Began, {0, 0});
    input.beginFrame();
    EXPECT_FALSE(input.lastPressWasKey());
    input.key(KeyCode::UpArrow, true);
    input.beginFrame();
    EXPECT_TRUE(input.lastPressWasKey());
    input.mouseButton(0, true);
    input.beginFrame();
    EXPECT_FALSE(input.lastPressWasKey());
}

TEST(InputTest, ReleasesEverythingWhenTheWindowLosesTheFocus) {
    Input input;
    input.key(KeyCode::UpArrow, true);
    input.beginFrame();
    input.key(KeyCode::Tab, true); // no frame has processed it yet
    input.axis(0, 1);              // the stick, to the right
    input.releaseAll();
    for (int i = 0; i < 3; ++i)
        input.beginFrame();
    EXPECT_FALSE(input.isHeld(KeyCode::UpArrow) || input.isHeld(KeyCode::Tab) || input.horizontal() || input.vertical());
}

} // namespace
