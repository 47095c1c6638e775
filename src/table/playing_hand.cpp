// One hand's beginning and the drawing of its seats.
#include "table/playing.h"

#include "data/records/tournament_records.h"
#include "engine/platform/localisation.h"
#include "foundation/core/alt_debug.h"
#include "foundation/ui/message_boxes.h"
#include "foundation/ui/user_setting.h"
#include "table/sound.h"
#include "table/table_hud.h"
#include "table/winning_scene.h"

#include <algorithm>

using AltDebug::Debug;

void Playing::tableInit() {
    setInputLock(false);
    checkValue = -1;
    winningScene = handShown_ = false;
    winningEffectPlaying = -1;
    UserSetting *settings = UserSetting::Share;
    UserSettingSave look = settings ? settings->setting() : UserSettingSave();
    if (const auto event = activeTournament(); event && event->EVT_MJSkin >= 0)
        look.skin = event->EVT_MJSkin; // a tournament's own tiles, in its matches only
    view->useSkins(&look, rule.mj_type == MJ_TYPE::JAPAN);
    tile_selected = tileMoving = -1;
    client.actionAvailableDelay = 0;
    view->tableInit(rule.mj_type, client.deck.MAX_hand);
    gameStartFinish = gameFinishDone = cancelOnly = chiChoosing = ponChoosing = kanChoosing = reachChoosing = false;
    winningSceneReady = scoringReady = scoringFinished = winningSceneFinished = false;
    fingerDrawing = fingerDrawingChecked = patternPaid = isTimesUp = isQuitGame = playerTimerStarted = false;
    chiSelected = -1;
    winning->clear();
    hud->tableInit(look);
    const bool english = Localisation::current().language() == "en-US";
    const int repeats = client.numDealer;
    view->numDealerText->setText(repeats <= 0 ? "" : english ? "Dealer x " + std::to_string(repeats) : "連莊" + std::to_string(repeats) + "局");
    start(soundInit());
}

void Playing::gameStart() {
    for (int value = 0; value < client.deck.MAX_numtile; ++value) {
        view->tiles.setPos(value, {0, -10, 0});
        view->tiles.setLayer(value, 0);
    }
    for (int wind = 0; wind < 4; ++wind) {
        handRefresh(wind);
        for (const Tile &tile : client.at(wind).hand)
            view->tiles.setPos(tile.value, view->tiles.tile(tile.value).position() - Vec3(0, 1, 0));
    }
    hud->updateLeading(client);
    hud->fillInfo();
    const bool english = UserSetting::Share && UserSetting::Share->setting()._language() == LanguageEnum::EN;
    for (std::size_t seat = 0; seat < 4; ++seat)
        view->directions[seat]->setTexture((english ? "ENG_Wind" : "Wind") + std::to_string(client.player[seat].position));
    UpdatePlayerKeepMenzen();
    start(playOpening());
}

void Playing::handRefresh(int pos) {
    const int seat = client.pos2ply(pos);
    if (seat < 0)
        return;
    const Player &human = client.player[0];
    SeatLook look;
    look.winningScene = winningScene;
    look.drawn = client.gameFinish && client.drawGame;
    look.computerOpen = AIDebug;
    if (seat == 0) {
        look.selected = tile_selected;
        look.suggested = AISuggestion && !human.reached ? human.willDiscard : -1;
        look.keepsSuggestedColors = human.action != ACTION::CANCEL && AISuggestion && !human.reached;
        look.choosingChi = chiChoosing;
        look.choosingKan = kanChoosing;
        look.chiFirst = chiSelected;
        look.chiPartner = chiPartner();
        look.chiWay = chiWayTiles(keyChiWay);
        look.drawingByFinger = fingerDrawing;
    }
    view->drawSeat(client, seat, look);
    if (seat == 0)
        hud->showWaits();
}

void Playing::refreshAll() {
    for (int wind = 0; wind < 4; ++wind)
        handRefresh(wind);
}

void Playing::hand_sort(int pos) {
    Player::sort(client.at(pos).hand);
    handRefresh(pos);
}

Task Playing::playOpening() {
    view->roundPlate->setTexture((Localisation::current().language() == "en-US" ? "TableRound_E" : "TableRound") + std::to_string(std::clamp(client.numRound, 0, 15)));
    hud->showOpening(client.numRound, client.numDealer);
    start(getInitHand());
    co_await seconds(autoPlay || client.resumeGame ? 0.1 : pace.openingTime);
    hud->hideOpening();
}

// Four tiles at a time, from the dealer around.
Task Playing::getInitHand() {
    std::array<int, 4> next{};
    int seat = client.pos2ply(client.turn_player);
    while (next[static_cast<std::size_t>(seat)] < client.player[static_cast<std::size_t>(seat)].size()) {
        const Player &player = client.player[static_cast<std::size_t>(seat)];
        int &dealt = next[static_cast<std::size_t>(seat)];
        const float speed = client.resumeGame ? pace.drawTileSpeed : 2;
        for (const int end = std::min(dealt + 4, player.size()); dealt < end; ++dealt) {
            const int value = player.tile_value(dealt);
            view->tiles.setPos(value, view->tiles.tile(value).position() + Vec3(0, 1, 0));
            view->tiles.play(value, AIDebug && player.isCPU ? "idleOpen" : "draw", speed);
        }
        sound(&SoundManager::playTileDraw);
        seat = (seat + 1) % 4;
        co_await seconds(view->tiles.clips(0).clip("draw")->length() / speed);
    }
    handShown_ = true;
    steps.dealShown();
    hud->updatePlayerScore(client);
    refreshAll();
    if (!client.flowerWinChance)
        checkSelfCommand();
}

Task Playing::playDrawGame() {
    setInputLock(true);
    if (UI_MessageBox *box = UI_MessageBox::Share; box && box->IsOpen())
        box->Close();
    hud->hideForWinning();
    hud->showDrawGame(true);
    co_await seconds(client.resumeGame ? 0.1 : 3);
    hud->showDrawGame(false);
    client.winnerCounter = 0;
    scoringReady = true;
}

Task Playing::soundInit() {
    Debug::Log("soundInit");
    Debug::Log("client.numRound", client.numRound);
    winning->playBGM(client.numRound % 4 == 3 ? BGMenum::LastRound : BGMenum::InGame);
    SoundManager *sounds = SoundManager::share;
    if (!sounds || (client.resumeGame && !isReplay))
        co_return;
    co_await seconds(sounds->playWind(client.numRound / 4 % 4) + 0.15);
    sound(&SoundManager::playRound, client.numRound % 4);
    co_await seconds(2);
    sound(&SoundManager::playPos, client.current_player);
}

Task Playing::delayTileHitSound(float t) {
    co_await seconds(t);
    sound(&SoundManager::playTileHit);
}
