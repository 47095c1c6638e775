// Settings that the table has to respect when it does something by itself.
#include "engine/platform/device.h"
#include "table/winning_scene.h"
#include "tests/support/scripted_table.h"

#include <gtest/gtest.h>

namespace {

class VibrationCounter : public Device {
public:
    void vibrate() override { ++count; }
    int count = 0;

private:
    ScopedReplacement<Device> replacement_{*this};
};

// Wins are celebrated with one of three effects. Two of them shake the table; only the greatest also vibrates the device.
TEST(TableSettings, TheDeviceOnlyVibratesDuringTheGreatestWinsAndIfThePlayerWantsIt) {
    const TemporaryStorage storage;
    VibrationCounter device;
    ScriptedTable scripted(launchOptionsFor(MJ_TYPE::Korvane, storage.path()));
    constexpr int kGreatestEffect = 2;
    for (const bool isWanted : {true, false})
        for (int effect = 0; effect <= kGreatestEffect; ++effect) {
            UserSetting::Share->SetVibrate(isWanted);
            device.count = 0;
            scripted.table.start(scripted.table.winning->playWinningEffect(effect, /*p=*/0)); // 0: the dealer has won
            scripted.wait(5);
            EXPECT_EQ(device.count > 0, isWanted && effect == kGreatestEffect) << "effect " << effect;
        }
}

// A drawn tile that could win big is hidden under a picture of a finger, which the player pushes up to see it.
TEST(TableSettings, DrawnTilesAreOnlyHiddenIfThePlayerWantsIt) {
    const TemporaryStorage storage;
    ScriptedTable scripted(launchOptionsFor(MJ_TYPE::Korvane, storage.path()));
    prepareHiddenTile(scripted.client);
    for (const bool isWanted : {false, true}) {
        UserSetting::Share->SetDump(isWanted);
        scripted.table.finger.startIfWorthwhile();
        EXPECT_EQ(scripted.table.IsFingerDrawing(), isWanted);
    }
}

} // namespace
