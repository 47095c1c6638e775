// The controller's life and the order of its frame.
#include "table/playing.h"

#include "engine/platform/device.h"
#include "engine/platform/localisation.h"
#include "engine/widgets/widget_system.h"
#include "foundation/core/alt_debug.h"
#include "foundation/core/build_settings.h"
#include "foundation/ui/message_boxes.h"
#include "foundation/ui/player_settings.h"
#include "foundation/ui/sound_manager.h"
#include "foundation/ui/ui_mouse.h"
#include "foundation/ui/user_setting.h"
#include "foundation/ui/window_root.h"
#include "foundation/ui/window_roots.h"
#include "services/zi_dezerozov.h"
#include "table/after_win.h"
#include "table/scene_parts.h"
#include "table/table_hud.h"
#include "table/table_services.h"
#include "table/winning_scene.h"

#include <algorithm>

SCENE_OPTIONAL(Playing, UI_Instruction_All_Panel)

using AltDebug::Debug;

Playing::Playing()
    : engineSide(*this, false), mirrorSide(*this, true), server(rule, engineSide), client(server, rule, mirrorSide, *this), steps(client) {}

void Playing::onCreate() {
    registered_ = this;
    WindowRoots::set(WindowRoots::Table, this);
    World::current().setFrameCap(FRAMERATE);
    view = component<TableView>();
    hud = component<TableHud>();
    winning = component<WinningScene>();
    afterWin = component<AfterWin>();
    SoundManager::isFastForward = [] { return share() && share()->client.resumeGame && !share()->Playing_Replay; };
    ZIDezerozov::TableRound = [] { return share() ? share()->client.numRound : -1; };
    SaveData::setTableSwitches = [](const SaveData::TableSwitches &kept) {
        if (Playing *table = share()) {
            table->AIDebug = kept.AIDebug;
            table->AISuggestion = kept.AISuggestion;
            table->autoPlay = kept.autoPlay;
            table->playingSpeed = static_cast<PlayingSpeed>(std::clamp(kept.playingSpeed, 0, 4));
        }
    };
}

void Playing::onStart() {
    const BuildSettings &build = BuildSettings::current();
    RELEASE = !build.has("table.developer") || !build.flag("table.developer");
    if (RELEASE)
        for (const char *name : {"FPS", "ZBPanel", "DebugPanel"})
            for (SceneObject *panel : World::current().findObjects(name))
                panel->setActive(false);
    view->setUp();
    hud->setUp(*this);
    winning->setUp(*this);
    afterWin->setUp(*this);
    keyControl = UI_Config::IsTV;
    Localisation::current().changed.add({this, &Playing::OnChangeLanguage});
    if (UserSetting *settings = UserSetting::Share)
        settings->AddOnChanged(Callback(this, &Playing::settingOnChanged));
}

void Playing::onDestroy() {
    Localisation::current().changed.remove({this, &Playing::OnChangeLanguage});
    if (UserSetting *settings = UserSetting::Share)
        settings->RemoveOnChanged(Callback(this, &Playing::settingOnChanged));
}

// --- Input.

bool Playing::isClick() const {
    const Input &input = Input::current();
    const WidgetSystem *widgets = WidgetSystem::current();
    return (input.touches().size() == 1 || input.mouseHeld()) && !(widgets && widgets->tookPointer());
}

bool Playing::isRelease() const {
    const Input &input = Input::current();
    return input.touches().empty() && !input.mouseHeld();
}

Vec2 Playing::pointer() const {
    const Input &input = Input::current();
    return input.touches().empty() ? input.mouse() : input.touches().front().position;
}

bool Playing::goNext() {
    if (isHolding)
        return false;
    return isHolding = keyControl ? std::exchange(keyConfirm, false) : isClick();
}

bool Playing::confirmWentDown() const {
    return UI_Config::confirmWentDown(Input::current());
}

void Playing::setInputLock(bool lock) {
    inputLock = lock;
    hud->lockButtons(lock);
}

// --- The frame.

void Playing::onFrame() {
    const auto passed = static_cast<float>(World::current().time().frameSeconds);
    if (isQuitGame) {
        keys();
        hud->updateUI();
        return;
    }
    client.frame(passed);
    if (fingerDrawing)
        dragFinger();
    if (turnOnTheLight) {
        view->setLight(std::min(view->light() + 0.01f, TableView::dirLightIntensity));
        turnOnTheLight = view->light() < TableView::dirLightIntensity - 0.001f;
    }
    vibrateWithCamera();
    hud->tickScores();
    if (isRelease())
        isHolding = false;
    keys();
    if (client.gameStart && !gameStartFinish) {
        gameStart();
        gameStartFinish = true;
    }
    // Nothing comes between the messages of a record that is being fed.
    if (client.gameStart && !client.gameFinish && !client.resumeGame && (!inputLock || isTimesUp) && !humanInput())
        return;
    if (tileMoving != -1)
        flyDiscard();
    if (std::exchange(client.readyToDraw, false))
        start(delayDraw());
    if (client.tileDiscard != -1 && client.readyToDiscard && !client.gameFinish)
        start(discardTileExecute(client.tileDiscard));
    if (client.action_performed)
        actionPerformed();
    if (client.gameFinish && !gameFinishDone)
        endOfHand();
    if (!stepAfterHand())
        return;
    if (playerTimerStarted)
        tickTimer(passed);
    hud->updateUI();
}

// From a win's effects over its patterns and points to the next hand, each when the one before it has been seen. False
// where the tutorial has something to say first.
bool Playing::stepAfterHand() {
    if (winningSceneReady && (autoPlay || goNext())) {
        winningSceneReady = false;
        view->setLight(TableView::dirLightIntensity);
        client.requestWinPattern();
    }
    if (std::exchange(client.winPatternGet, false))
        winning->playWinningScene();
    if (std::exchange(winningSceneFinished, false))
        nextWinner();
    if (std::exchange(client.nextGameGet, false))
        tableInit();
    if (scoringReady && (autoPlay || goNext())) {
        scoringReady = false;
        isReplay ? endOfReplay() : client.requestScoring();
    }
    if (std::exchange(client.scoringGet, false))
        winning->start(winning->playScoring());
    return !scoringFinished || !(autoPlay || goNext()) || afterScoring();
}

void Playing::vibrateWithCamera() {
    UserSetting *settings = UserSetting::Share;
    if (winningEffectPlaying == 2 && winning->isShaking() && settings && settings->setting()._Vibrate())
        Device::current().vibrate();
}

void Playing::actionPerformed() {
    if (client.gameStart) {
        if (!client.isKaning)
            checkSelfCommand();
        else if (!client.isTurnPlayer() && client.actionAvailable > 0 && AISuggestion)
            showSuggestion();
        cancelOnly = chiChoosing = ponChoosing = kanChoosing = reachChoosing = false;
        handRefresh(client.turn_player);
    }
    client.action_performed = false;
}

void Playing::endOfHand() {
    gameFinishDone = true;
    hud->hideArrows();
    refreshAll();
    if (client.drawGame)
        start(playDrawGame());
    else
        winning->start(winning->playWinning());
}

// The replays' list comes back over the table.
void Playing::endOfReplay() {
    Debug::Log("replay is finished");
    if (!TableServices::current().Open_UI_Record())
        return;
    Playing_Replay = false;
    winning->leaveScene();
}

// The next winner after the one shown, the turn player's seat last; then the next hand or the end of the match.
void Playing::nextWinner() {
    do {
        winningScenePlayer = (winningScenePlayer + 1) % 4;
        if (winningScenePlayer != client.turn_player && client.at(winningScenePlayer).isWinner) {
            winning->start(winning->playWinningHand(winningScenePlayer));
            return;
        }
    } while (winningScenePlayer != client.turn_player);
    if (client.numDealer != 0 || client.numRound % 4 != 0 || server.DEMO)
        client.nextGame();
    else
        loadResultScene();
}

bool Playing::afterScoring() {
    scoringFinished = false;
    if (tutorial && tutorialStep == 7) {
        tutorialSetStep(8);
        return false;
    }
    hud->hideScores();
    setInputLock(false);
    winningSceneFinished = true;
    return true;
}

// --- Keys.

void Playing::keys() {
    if (const WindowRoot *results = WindowRoots::current(); results && results->hasFront())
        return; // the windows over the table have the keys
    const Input &input = Input::current();
    if (input.wentDown(KeyCode::Escape)) {
        backKey();
        return;
    }
    // An open box has the keys for itself.
    SceneObject *cursor = UI_Mouse::cursor();
    if (ButtonBox *box = openBox()) {
        if (cursor)
            cursor->setActive(UI_Config::IsTV);
        if (input.horizontalWentDown() != 0)
            box->InputHandle(input.horizontalWentDown() < 0 ? KeyCode::LeftArrow : KeyCode::RightArrow, cursor);
        if (confirmWentDown())
            box->InputHandle(KeyCode::KeypadEnter, cursor);
        return;
    }
    if (CurrentWindow && CurrentWindow->object().active() && !hud->patternPanelShown()) {
        if (cursor)
            cursor->setActive(UI_Config::IsTV);
        if (const int way = input.horizontalWentDown(); way != 0)
            CurrentWindow->InputHandle(way < 0 ? KeyCode::LeftArrow : KeyCode::RightArrow, cursor);
        else if (const int up = input.verticalWentDown(); up != 0)
            CurrentWindow->InputHandle(up > 0 ? KeyCode::UpArrow : KeyCode::DownArrow, cursor);
        else if (confirmWentDown())
            CurrentWindow->InputHandle(KeyCode::KeypadEnter, cursor);
        return;
    }
    if (cursor)
        cursor->setActive(false); // the table has a cursor of its own
    if (winning->PlacingPanel->object().active()) {
        if (confirmWentDown())
            winning->PlacingPanel->InputHandle(KeyCode::KeypadEnter);
        return;
    }
    if (hud->cursorShown())
        keysOnButtons();
    else
        keysInHand();
}

// The focus is on the action buttons: pass, win, reach, chi, pon, kan.
void Playing::keysOnButtons() {
    constexpr std::array kOrder{0, 4, 5, 1, 2, 3};
    const Input &input = Input::current();
    if (const int way = input.horizontalWentDown(); way != 0) {
        auto at = static_cast<std::size_t>(std::ranges::find(kOrder, keyActionSelect) - kOrder.begin());
        for (int tries = 0; tries < 6; ++tries) {
            at = (at + (way > 0 ? 1 : 5)) % 6;
            if (hud->actionButtonShown(kOrder[at]))
                break;
        }
        if (hud->actionButtonShown(kOrder[at]))
            keyActionSelect = kOrder[at];
        hud->showCursor(keyActionSelect);
    }
    if (confirmWentDown())
        keyConfirm = true;
    if (std::exchange(keyConfirm, false)) {
        const bool gaveUp = cancelOnly; // a kan or a reach
        actionButtonClick(keyActionSelect);
        if (gaveUp) {
            tile_selected = client.cp().size() - 1;
            keySelect = true;
        }
        return;
    }
    if (input.verticalWentDown() >= 0)
        return;
    if (!client.isTurnPlayer()) {
        if (!AISuggestion)
            toggleAISuggestion(-1);
        return;
    }
    hud->hideCursor();
    if (kanChoosing) {
        actionButtonClick(3);
    } else {
        selectLastOpenTile();
    }
}

void Playing::keysInHand() {
    const Input &input = Input::current();
    const int up = input.verticalWentDown();
    if (hud->patternPanelShown()) {
        if (up != 0)
            hud->scrollPatterns(up < 0);
        if (confirmWentDown())
            hidePatternSuggestion(); // a remote need not have a back key
        return;
    }
    if (chiChoosing) {
        if (const int way = input.horizontalWentDown(); way != 0 && keyChiWay > 0)
            cycleChiWay(way > 0);
    } else if (keyControl && (client.isTurnPlayer() || ponChoosing) && !fingerDrawing && !isTimesUp) {
        if (input.horizontal() != 0)
            moveSelection(input.horizontal() > 0);
        else
            keyLeftRightHold = 0;
        if (up > 0 && client.actionAvailable > 0) {
            keyActionSelect = client.actionAvailable & kReachBit ? 5 : client.actionAvailable & kKanBit ? 3 : keyActionSelect;
            if (cancelOnly)
                keyActionSelect = 0;
            else if (!hud->actionButtonShown(keyActionSelect) && client.actionAvailable & kWinBit)
                keyActionSelect = 4;
            hud->showCursor(keyActionSelect);
            tile_selected = -1;
            keySelect = true;
        } else if (up < 0) {
            if (!AISuggestion)
                toggleAISuggestion(-1);
            showPatternSuggestion();
        }
    }
    if (confirmWentDown())
        keyConfirm = true;
}

void Playing::cycleChiWay(bool right) {
    const int possible = client.cp().canChiWay(client.current_discard.value);
    do
        keyChiWay = right ? (keyChiWay == 4 ? 1 : keyChiWay * 2) : (keyChiWay == 1 ? 4 : keyChiWay / 2);
    while (possible && !(possible & keyChiWay));
    refreshHuman();
}

// --- The gate to the human's hand.

void Playing::playReached() {
    const bool mayWin = client.actionAvailable & kWinBit;
    if (client.isTurnPlayer() && client.readyToDiscard) {
        if (mayWin) {
            tile_selected = -1;
            actionButtonClick(4);
        } else {
            tile_selected = client.cp().size() - 1;
        }
    } else if (client.actionAvailable > 0) {
        actionButtonClick(mayWin ? 4 : 0);
    }
}

bool Playing::humanInput() {
    const bool reached = client.cp().reached;
    if (reached)
        playReached();
    else if (autoPlay && client.flowerWinChance && client.actionAvailable & kWinBit)
        actionButtonClick(4); // no advice is asked for flowers
    const bool taiwanReach = reached && isTaiwanese(rule.mj_type);
    const bool byPanel = chipanel_chiobject_selected;
    bool commits = taiwanReach;
    if (keyControl)
        commits |= !hud->cursorShown() && std::exchange(keyConfirm, false);
    else
        commits |= isRelease() || isTimesUp;
    const bool touched = isClick() && !isTimesUp;
    const bool byKey = keyControl && keySelect; // also the tile on which the time ran out
    if (!taiwanReach && (touched || byKey) && !tutorialBoxIsOpen() && !isReplay) {
        touched ? selectByTouch() : selectByKey();
        return true;
    }
    return byPanel || commits ? commit() : true;
}
