// What the human can pay for: the computer player's advice and the pattern hint.
#include "table/playing.h"

#include "data/player_data.h"
#include "services/custom_flurry_analytics_manager.h"
#include "table/table_hud.h"

#include <algorithm>

namespace {

const db_ply_info *profile() {
    const PlayerData *player = PlayerData::Share;
    return player ? player->PlayerInfo.get() : nullptr;
}

} // namespace

// --- The signed-in player.

int Playing::PLY_ID() const {
    return profile() ? profile()->PLY_ID : 0;
}
int Playing::Advice01Current() const {
    return profile() ? profile()->Advice01 : 0;
}
int Playing::Advice02Current() const {
    return profile() ? profile()->Advice02 : 0;
}
std::string Playing::Password() const {
    return profile() ? profile()->Password : "";
}

// --- Advice.

int Playing::getAdvice() {
    if (tutorial || isQuickGame)
        return 999;
    const BattleDataInfo *record = battle().Data.get();
    return Advice01Current() - (record ? record->Advice01Used : 0);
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
        CustomFlurryAnalyticsManager::logEvent(FlurryLogEvent::Use_Tips);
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
    CurrentWindow = hud->UI_InstructionV2;
    if (std::exchange(patternPaid, true) || keyControl) // with a remote it is free
        return;
    useAdvice();
    CustomFlurryAnalyticsManager::logEvent(FlurryLogEvent::Use_Pattern);
}

void Playing::hidePatternSuggestion() {
    hud->hidePatterns();
    CurrentWindow = nullptr;
    setInputLock(false);
    tile_selected = tile_selected_backup;
    refreshHuman();
}
