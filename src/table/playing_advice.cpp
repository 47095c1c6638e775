// What the human can pay for: the computer player's advice and the pattern hint; and the developer's switches.
#include "table/playing.h"

#include "data/player_data.h"
#include "foundation/core/alt_debug.h"
#include "foundation/ui/user_setting.h"
#include "table/table_hud.h"
#include "table/table_services.h"

#include <algorithm>

using AltDebug::Debug;

int Playing::getAdvice() {
    if (tutorial || isQuickGame)
        return 999;
    const PlayerData *player = PlayerData::Share;
    const BattleDataInfo *record = battle().Data.get();
    const int stock = player && player->PlayerInfo ? player->PlayerInfo->Advice01 : 0;
    return stock - (record ? record->Advice01Used : 0);
}

void Playing::useAdvice() {
    if (!tutorial && battle().Data)
        ++battle().Data->Advice01Used;
}

bool Playing::toggleAISuggestion(int enable) {
    if (isQuickGame)
        return false;
    if (!AISuggestion) {
        useAdvice();
        TableServices::current().logEvent("Use_Tips");
    }
    AISuggestion = !AISuggestion || enable == 1;
    if (AISuggestion) {
        showSuggestion();
    } else {
        hud->markButton(-1);
        client.cp().willDiscard = -1;
        refreshHuman();
    }
    return AISuggestion;
}

void Playing::suggestionEvent() {
    if (!inputLock && !(tutorial && tutorialStep != 6))
        toggleAISuggestion(-1);
}

void Playing::showSuggestion() {
    if (!client.gameStart)
        return;
    Player &human = client.cp();
    const bool own = client.isTurnPlayer();
    if (own) {
        human.aiSelfCommand(client.deck.tileRemain());
        if (human.action == ACTION::CANCEL) {
            if (handShown_)
                refreshHuman();
            if (autoPlay && !human.reached)
                tile_selected = human.willDiscard;
            return;
        }
    } else {
        human.aiCommand(client.current_discard, true);
        if (human.action == ACTION::AGARI)
            human.actionExt = client.isKaning ? 1 : 0;
    }
    const int k = client.current_discard.type(), ext = human.actionExt;
    const auto tint = [&](int kind, int copies) {
        for (const Tile &tile : human.hand)
            if (tile.type() == kind && copies-- > 0)
                view->setSuggested(tile.value);
    };
    int button = -1;
    switch (human.action) {
    case ACTION::CANCEL: button = 0; break;
    case ACTION::CHI: {
        const int way = ext & 7;
        tint(way == 1 ? k - 2 : way == 4 ? k + 1 : k - 1, 1);
        tint(way == 1 ? k - 1 : way == 4 ? k + 2 : k + 1, 1);
        button = 1;
        break;
    }
    case ACTION::PON: tint(k, 2); button = 2; break;
    case ACTION::KAN: tint(own ? ext : k, 4); button = 3; break;
    case ACTION::REACH:
        if (ext >= 0 && ext < human.size())
            view->setSuggested(human.tile_value(ext));
        button = 5;
        break;
    case ACTION::AGARI: button = 4; break;
    default: break;
    }
    if (button >= 0)
        hud->markButton(button);
    if (autoPlay && !human.reached)
        own ? client.sendSelfAction(human.action, ext) : client.sendAction(human.action, ext);
}

void Playing::patternEvent() {
    if (!inputLock && !(tutorial && tutorialStep != 5))
        showPatternSuggestion();
}

void Playing::showPatternSuggestion() {
    Player &human = client.cp();
    if (!human.isPatternSuggestion || hud->patternPanelShown())
        return;
    tile_selected_backup = std::exchange(tile_selected, -1);
    refreshHuman();
    setInputLock(true);
    hud->showPatterns(human.pattern, rule.mj_type);
    if (patternPaid || keyControl)
        return;
    useAdvice();
    patternPaid = true;
    TableServices::current().logEvent("Use_Pattern");
}

void Playing::hidePatternSuggestion() {
    hud->hidePatterns();
    setInputLock(false);
    tile_selected = tile_selected_backup;
    refreshHuman();
}

// --- Developer switches.

bool Playing::toggleAutoPlay(bool) {
    autoPlay = !autoPlay;
    for (int tries = 0; autoPlay && !AISuggestion && tries < 2; ++tries)
        toggleAISuggestion(-1);
    return autoPlay;
}

bool Playing::toggleOldAI() {
    const bool old = !server.player[0].oldAI;
    for (std::size_t i = 0; i < 4; ++i)
        server.player[i].oldAI = client.player[i].oldAI = old;
    if (AISuggestion)
        showSuggestion();
    return old;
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

void Playing::AutoLoop() {
    if (UserSetting *settings = UserSetting::Share) {
        settings->SFX_Mute(true);
        settings->BGM_Mute(true);
        settings->SetDump(false);
    }
    server.DEMO = true;
    toggleAutoPlay(false);
    setPlayingSpeed(PlayingSpeed::Veryfast);
}

void Playing::deckPreset(int x) {
    if (UserSetting *settings = UserSetting::Share) {
        settings->SFX_Mute(true);
        settings->BGM_Mute(true);
        settings->SetDump(true);
    }
    Debug::Log("Loading deck preset: ", x);
    server.preset = true;
    server.fixDiscard = x <= 4;
    if (x <= 4)
        server.presetStartDealer = 0;
    server.deckPresetCode = x;
    constexpr MJ_TYPE kVariants[] = {MJ_TYPE::CANTON, MJ_TYPE::TAIWAN, MJ_TYPE::TW16, MJ_TYPE::ZUNGJUNG};
    initGame(x >= 6 && x <= 9 ? kVariants[x - 6] : MJ_TYPE::Korvane, 0, false);
}
