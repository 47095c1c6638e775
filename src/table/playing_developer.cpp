// Switches for developers at the table. The panel that operates them is part of the developer tools.
#include "table/playing.h"

#include "engine/widgets/label.h"
#include "foundation/core/alt_debug.h"
#include "foundation/ui/user_setting.h"

#include <algorithm>

using AltDebug::Debug;

bool Playing::toggleAutoPlay(bool) {
    autoPlay = !autoPlay;
    if (autoPlay && !advice.toggleAISuggestion(-1))
        advice.toggleAISuggestion(-1);
    return autoPlay;
}

bool Playing::toggleOldAI() {
    const bool usesOldAI = !server.player[0].oldAI;
    for (std::size_t i = 0; i < 4; ++i)
        server.player[i].oldAI = client.player[i].oldAI = usesOldAI;
    if (advice.AISuggestion)
        advice.showSuggestion();
    return usesOldAI;
}

void Playing::toggleMenzen() {
    isKeepMenzen = !isKeepMenzen;
    UpdatePlayerKeepMenzen();
}

void Playing::UpdatePlayerKeepMenzen() {
    for (Player &seat : server.player)
        if (seat.isCPU)
            seat.keepMenzen = isKeepMenzen;
}

// Lets the program play by itself without end, silently and as fast as possible.
void Playing::AutoLoop() {
    UserSetting &settings = *UserSetting::Share;
    settings.SFX_Mute(true);
    settings.BGM_Mute(true);
    settings.SetDump(false); // no drawn tile is hidden for suspense, because nobody would uncover it
    server.DEMO = true;
    toggleAutoPlay(false);
    setPlayingSpeed(PlayingSpeed::Veryfast);
}

// Starts a match for a test: silently, and with the wall number `x`, from 1 to 9, which is the same each time. With the first four walls,
// the computer players only discard what they draw.
void Playing::deckPreset(int x, bool isTimeMode) {
    UserSetting &settings = *UserSetting::Share;
    settings.SFX_Mute(true);
    settings.BGM_Mute(true);
    settings.SetDump(true); // hides a drawn tile for suspense if it could win big (FingerDraw)
    Debug::Log("Loading deck preset: ", x);
    server.preset = true;
    server.fixDiscard = x <= 4;
    if (x <= 4)
        server.presetStartDealer = 0;
    server.deckPresetCode = x;
    constexpr MJ_TYPE kVariants[] = {MJ_TYPE::CANTON, MJ_TYPE::TAIWAN, MJ_TYPE::TW16, MJ_TYPE::ZUNGJUNG};
    initGame(x >= 6 && x <= 9 ? kVariants[x - 6] : MJ_TYPE::Korvane, /*fan=*/0, isTimeMode);
}

// --- Values that are only displayed; nothing uses them.

void Playing::toggleStunSetting() {
    togglePanels({"StunSettingPanel", "aiStunPanel"});
    StunValue("");
}

// Changes the minimum or the maximum on the developer panel. The panel only displays them; the game does not use them. `button` is "PlusMin",
// "MinusMin", "PlusMax" or "MinusMax"; an empty text only shows the numbers.
void Playing::StunValue(std::string_view button) {
    const int step = button.starts_with("Plus") ? 1 : button.starts_with("Minus") ? -1 : 0;
    if (button.ends_with("Min")) {
        stunMin = std::clamp(stunMin + step, 0, 15);
        stunMax = std::max(stunMax, stunMin);
    } else {
        stunMax = std::clamp(stunMax + step, 0, 15);
        stunMin = std::min(stunMin, stunMax);
    }
    showOnLabel("aiStunMin", std::to_string(stunMin));
    showOnLabel("aiStunMax", std::to_string(stunMax));
}

void Playing::toggleAgariSetting() {
    togglePanels({"AgariSettingPanel", "aiAgariPanel"});
    AgariValue("");
}

void Playing::AgariValue(std::string_view button) {
    const int step = button.starts_with("Plus") ? 20 : button.starts_with("Minus") ? -20 : 0;
    aiAgariValue = std::clamp(aiAgariValue + step, 80, 300);
    showOnLabel("aiAgariValue", std::to_string(aiAgariValue));
}

// --- Objects for developers, which the scene may lack.

void Playing::showPanel(const char *name, bool shown) {
    for (SceneObject *panel : World::current().findObjects(name))
        panel->setActive(shown);
}

void Playing::togglePanels(std::initializer_list<const char *> names) {
    for (const char *name : names)
        for (SceneObject *panel : World::current().findObjects(name))
            panel->setActive(!panel->activeSelf());
}

Label *Playing::findLabel(const char *object) {
    for (SceneObject *found : World::current().findObjects(object))
        if (const auto labels = found->componentsBelow<Label>(true); !labels.empty())
            return labels.front();
    return nullptr;
}

void Playing::showOnLabel(const char *object, const std::string &text) {
    if (Label *label = findLabel(object))
        label->setText(text);
}

void Playing::AppendDebugNumberText(const std::string &text) {
    if (Label *label = findLabel("DebugNumber"))
        label->setText(label->text() + text);
}
