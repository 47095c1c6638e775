// Draws, discards and the time for them: when a turn's steps are shown.
#include "table/playing.h"

#include "foundation/ui/user_setting.h"
#include "table/sound.h"
#include "table/table_hud.h"

#include <algorithm>

namespace {

constexpr float kFreeSeconds = 2, kMostOfBank = 8;
constexpr float kFingerLow = 40, kFingerHigh = 460;

} // namespace

Task Playing::delayDraw() {
    hud->updatePlayerScore(client);
    if (steps.flowerWinBeforeDraw())
        co_return;
    if (pace.drawTileDelay > 0)
        co_await seconds(pace.drawTileDelay);
    if (!steps.draw())
        co_return;
    const int drawn = client.tp().hand.back().value;
    view->tiles.play(drawn, AIDebug && client.tp().isCPU ? "idleOpen" : "draw", pace.drawTileSpeed);
    sound(&SoundManager::playTileDraw);
    handRefresh(client.turn_player);
    if (steps.replaceFlowers()) {
        const int most = steps.mostFlowers();
        handRefresh(client.turn_player);
        co_await seconds(pace.drawFlowerTime);
        const bool again = steps.afterFlower(most);
        handRefresh(client.turn_player);
        if (again)
            start(delayDraw());
        co_return;
    }
    if (!client.isTurnPlayer() && pace.drawTileSpeed < 100)
        co_await seconds(view->tiles.clips(drawn).clip("draw")->length() / pace.drawTileSpeed);
    client.drawFinished = true;
    if (!client.gameFinish)
        checkSelfCommand();
}

void Playing::checkSelfCommand() {
    const bool own = client.isTurnPlayer();
    steps.ownTurnCheck();
    if (own) {
        if (AISuggestion)
            showSuggestion();
        if (keyControl) {
            tile_selected = client.cp().size() - 1;
            keySelect = true;
        }
        if (!client.isKaning) {
            playerTimerStart();
            decideFinger();
        }
        fingerDrawingChecked = true;
    }
    refreshHuman();
    if (tutorial && own && (tutorialStep == 0 || (tutorialStep >= 2 && tutorialStep <= 6)))
        tutorialSetStep(tutorialStep + 1);
}

Task Playing::discardTileExecute(int tileNum) {
    client.readyToDiscard = false;
    client.tileDiscard = -1;
    if (tileNum < 0 || tileNum >= client.tp().size())
        co_return;
    const bool own = client.isTurnPlayer();
    if ((client.tp().isCPU || isReplay) && pace.AIThinkTime > 0)
        co_await seconds(pace.AIThinkTime);
    if (AISuggestion && oneTimeSuggestion && !autoPlay)
        toggleAISuggestion(-1);
    TileSet &tiles = view->tiles;
    const int value = client.tp().tile_value(tileNum), seat = client.pos2ply(client.turn_player);
    tiles.setTileColor(value, TableView::cnormal);
    tiles.tile(value).setLocalScale(Vec3(1));
    tiles.setLayer(value, 0);
    tiles.setUpsideDown(value, false);
    tileMoving = value;
    tileMovingStart = tiles.tile(value).position() + Vec3(0, 0.05f, 0);
    tileMovingEnd = TableView::turned(TileLayout::tileDiscardPosition(client.tp().discardCount), seat);
    if (!client.gameFinish)
        tiles.play(value, "discard", own ? pace.discardTileSpeed / 0.6f : pace.discardTileSpeed);
    steps.discard(tileNum);
    hud->updatePlayerScore(client);
    if (own) {
        tile_selected = -1;
        actionUIFinished = false;
    } else if (client.actionAvailable > 0 && AISuggestion) {
        showSuggestion();
    }
    handRefresh(client.turn_player);
    hud->hideArrows();
    isTimesUp = false;
}

// It rises in place and then slides; the human's own slides at once.
void Playing::flyDiscard() {
    const TileSet &tiles = view->tiles;
    bool lands = pace.discardTileSpeed >= 90;
    if (lands) {
        tiles.pose(tileMoving, TilePose::FaceUp);
    } else {
        const float t = tiles.clips(tileMoving).normalizedTime() / 0.75f;
        const float part = client.isTurnPlayer() ? t : (t - 0.4f) / 0.6f;
        lands = !tiles.clips(tileMoving).isPlaying();
        if (!lands)
            tiles.setPos(tileMoving, glm::mix(tileMovingStart, tileMovingEnd, std::clamp(part, 0.0f, 1.0f)));
    }
    if (lands) {
        tiles.setPos(tileMoving, tileMovingEnd);
        tileMoving = -1;
        sound(&SoundManager::playTileHit);
        handRefresh(client.turn_player);
        steps.discardLanded();
    }
    if (client.actionAvailableDelay > 0)
        playerTimerStart();
}

// --- The finger that draws the tile on which much depends.

void Playing::decideFinger() {
    const Player &human = client.cp();
    const MJ_TYPE type = rule.mj_type;
    if (client.action_performed && human.kanNumber == 0)
        return;
    const bool firstOfHand = client.turn_player == 0 && human.kanNumber == 0 &&
                             std::ranges::all_of(client.player, [](const Player &seat) { return seat.table.empty(); });
    if (firstOfHand || (isTaiwanese(type) && human.reached) || human.watering) {
        fingerDrawing = false;
        return;
    }
    UserSetting *settings = UserSetting::Share;
    if (!tutorial && (!settings || !settings->setting()._dump() || timeMode || client.resumeGame || autoPlay))
        return;
    int fan = -1;
    for (const Tile &tile : human.real_ready_hand)
        fan = std::max(fan, tile.fan);
    const bool menzen = human.isMenzen();
    switch (type) {
    case MJ_TYPE::Korvane: case MJ_TYPE::CANTON: fan += 1; break;
    case MJ_TYPE::TAIWAN: fan += menzen ? 5 : 1; break;
    case MJ_TYPE::JAPAN: fan += menzen ? 1 : 0; break;
    case MJ_TYPE::TW16: fan += menzen ? 3 : 1; break;
    default: break;
    }
    if (fan < rule.winEffectFan[1])
        return;
    fingerDrawing = inputLock = true;
    moveFinger(kFingerLow);
    if (keyControl) {
        tile_selected = -1;
        keySelect = false;
    }
}

// The drawn tile shows while the finger does.
void Playing::moveFinger(float height) {
    hud->moveFinger(height);
    view->playerDrawCamera->setEnabled(height > 0);
}

void Playing::dragFinger() {
    const Input &input = Input::current();
    float height = hud->fingerHeight();
    if (input.touches().size() == 1 || input.mouseHeld()) {
        const Vec2 now = pointer();
        if (fingerPos != Vec2(0))
            height += (now.y - fingerPos.y) * 1080 / static_cast<float>(std::max(input.screenHeight(), 1));
        fingerPos = now;
    } else if (isRelease()) {
        fingerPos = Vec2(0);
    }
    if (keyControl) {
        if (input.vertical() > 0) {
            height += keyUpHold;
            keyUpHold += 1.5f;
        } else {
            keyUpHold = 1;
        }
    }
    moveFinger(std::clamp(height, kFingerLow, kFingerHigh));
    if (height >= kFingerHigh)
        endFinger();
}

void Playing::endFinger() {
    fingerDrawing = false;
    fingerPos = Vec2(0);
    moveFinger(0);
    setInputLock(false);
    if (keyControl) {
        tile_selected = client.cp().size() - 1;
        keySelect = true;
    }
    refreshHuman();
}

// In a replay the finger rises by itself before the winner's tile is shown.
Task Playing::ReplayFingerAction(std::function<void()> action) {
    const int value = client.cp().hand.empty() ? -1 : client.cp().hand.back().value;
    if (value >= 0)
        view->tiles.setUpsideDown(value, World::current().random().range(0, 2) == 1);
    hud->hideArrows();
    keyUpHold = 1;
    moveFinger(kFingerLow);
    for (int step = 0; step < 20; ++step) {
        if (value >= 0)
            view->showApart(value); // again and again: the hand may be drawn anew meanwhile
        co_await seconds(0.05);
    }
    for (float height = kFingerLow; height < kFingerHigh; keyUpHold += 1.5f) {
        height = std::min(height + keyUpHold, kFingerHigh);
        moveFinger(height);
        co_await seconds(0.025);
    }
    endFinger();
    action();
}

// --- The turn timer of match play.

void Playing::playerTimerStart() {
    if (!timeMode || client.resumeGame)
        return;
    playerTimerStarted = true;
    playerTimerBackup = client.cp().playerTimer;
    client.cp().playerTimerFree = kFreeSeconds;
}

void Playing::playerTimerStop() {
    if (!timeMode || client.resumeGame)
        return;
    playerTimerStarted = false;
    hud->hideTimer();
    server.player[0].playerTimer = client.cp().playerTimer;
}

void Playing::tickTimer(float passed) {
    Player &human = client.cp();
    float &bank = human.playerTimer, &free = human.playerTimerFree;
    if (free > 0)
        free = std::max(free - passed, 0.0f);
    else
        bank = std::max({bank - passed, playerTimerBackup - kMostOfBank, 0.0f});
    const float most = std::min(playerTimerBackup, kMostOfBank);
    hud->showTimer(free > 0 ? (most + free) / 10 : 0, (most - playerTimerBackup + bank) / 10, bank);
    if (bank + free <= 0 || playerTimerBackup - bank >= kMostOfBank) {
        playerTimerStop();
        playerTimesUp();
    }
}

void Playing::playerTimesUp() {
    if (!timeMode)
        return;
    closeChoices();
    if (client.isTurnPlayer()) {
        tile_selected = checkhandtileislock(client.cp().size() - 1);
        isTimesUp = true;
        keySelect = keyControl;
    } else {
        hud->hideChiPanel();
        client.sendAction(ACTION::CANCEL, 0);
        if (!client.cp().reached)
            sound(&SoundManager::playCancel);
    }
    client.cp().unlockAll();
    refreshHuman();
}
