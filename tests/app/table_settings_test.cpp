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

// The table does not listen to the settings while it starts the music of a round.
TEST(TableSettings, ChangesApplyDuringARoundWithAndWithoutMusic) {
    const TemporaryStorage storage;
    const Game game(launchOptionsFor(MJ_TYPE::Korvane, storage.path()));
    Playing &table = *Playing::share();
    for (const bool hasMusic : {false, true}) {
        UserSetting::Share->BGM_Mute(!hasMusic);
        table.tableInit(); // as at the start of each round
        for (const int choice : {1, 0}) {
            const Camera *const previousCamera = table.view->shownCamera();
            UserSetting::Share->SetSpeed(choice + 1);
            UserSetting::Share->SetAngle(choice + 1);
            UserSetting::Share->SetVoice(choice);
            EXPECT_EQ(static_cast<int>(table.playingSpeed), choice);
            EXPECT_NE(table.view->shownCamera(), previousCamera);
            EXPECT_EQ(table.client.player[0].gender, choice == 0 ? SexEnum::Male : SexEnum::Female);
        }
    }
}

} // namespace
