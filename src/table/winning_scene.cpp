#include "table/winning_scene.h"

#include "engine/platform/input.h"
#include "engine/platform/localisation.h"
#include "engine/scene/scenes.h"
#include "engine/stage/stage_system.h"
#include "engine/widgets/widget_system.h"
#include "engine/widgets/widget_tweens.h"
#include "foundation/core/text_form.h"
#include "services/zi_dezerozov.h"
#include "table/after_win.h"
#include "table/playing.h"
#include "table/sound.h"
#include "table/table_hud.h"

#include <algorithm>
#include <cmath>

SCENE_FIELDS(WinningScene, WinningPanel, PlacingPanel, WinPatternGrid, WinTopText, TotalFan, TotalScore, SnapShot, WinEffect, TouchEffect, Confetti)
SCENE_FIELDS(WinningScene, WinnerTiles)

namespace {

constexpr int kZungJungLimit = 320;
constexpr float kRowSeconds = 0.5f;

// Two columns of six rows; more patterns need a third one, and then narrower rows.
void layOutRows(Grid &grid, std::size_t count) {
    constexpr float kTop = 68, kHeight = 468;
    const bool many = count > 12;
    const float narrow = many ? 0.65f : 1;
    grid.perLine = many ? 3 : 2;
    const auto columns = static_cast<float>(grid.perLine);
    grid.cell.y = std::min(78.0f, kHeight / std::ceil(static_cast<float>(count) / columns));
    grid.object().setLocalScale({narrow, 1, 1});
    grid.object().setLocalPosition({(1 - columns) / 2 * grid.cell.x * narrow, kTop, 0});
}

int settingLanguage() {
    UserSetting *settings = UserSetting::Share;
    return settings ? settings->setting().language : -1;
}

// What a point of the score is shown as.
int scoreFactor(MJ_TYPE type, const WinningHand &hand) {
    switch (type) {
    case MJ_TYPE::Korvane: return 300;
    case MJ_TYPE::ZUNGJUNG: return 3;
    case MJ_TYPE::CANTON: return hand.self_pick || hand.robbingKan ? 1 : 2;
    case MJ_TYPE::TW16: return 5;
    default: return 1;
    }
}

} // namespace

void WinningScene::setUp(Playing &table) {
    table_ = &table;
    clear();
}

void WinningScene::clear() {
    leaveScene();
    PlacingPanel->object().setActive(false);
    for (const auto &effect : WinEffect)
        effect->object().setActive(false);
    TouchEffect->object().setActive(false);
    Confetti->object().setActive(false);
}

void WinningScene::closePanel() {
    WinningPanel->object().setActive(false);
    table_->view->winningCamera->setEnabled(false);
}

void WinningScene::leaveScene() {
    closePanel();
    SnapShot->object().setActive(false);
    SnapShot->setTexture(nullptr);
    WinnerTiles->setTexture(nullptr);
    table_->view->winningCamera->target = nullptr;
    frozen_.reset();
}

void WinningScene::playBGM(BGMenum track) {
    UserSetting *settings = UserSetting::Share;
    if (!settings || track == track_)
        return;
    track_ = track;
    // The change shall not run the table's own reaction to new settings.
    const Callback listener(table_.get(), &Playing::settingOnChanged);
    settings->RemoveOnChanged(listener);
    settings->SetBGM(track);
    settings->AddOnChanged(listener);
}

void WinningScene::cameraShake(float duration) {
    SceneObject &camera = table_->view->currentCamera()->object();
    Shake *shake = camera.component<Shake>();
    if (!shake)
        shake = &camera.add<Shake>();
    shake->complete();
    shake->play(duration, 0.02f, 30);
}

bool WinningScene::isShaking() const {
    const Shake *shake = table_->view->currentCamera()->object().component<Shake>();
    return shake && shake->isRunning();
}

// --- On the table.

Task WinningScene::playWinning() {
    Playing &table = *table_;
    Client &client = table.client;
    table.setInputLock(true);
    table.hud->hideForWinning();
    table.view->clearColor(TableView::ccheck);
    for (int a = 0; a < 4; ++a) {
        const int wind = (client.turn_player + a) % 4;
        const Player &seat = client.at(wind);
        if (!seat.isWinner)
            continue;
        table.hud->start(table.hud->playActionLabel(client.pos2ply(wind), ACTION::AGARI));
        co_await playWinningEffect(std::clamp(seat.max_win_hand.winningEffect, 0, 2), wind);
        co_await seconds(2);
    }
    table.winningSceneReady = true;
}

void WinningScene::showEffect(Particles &effect, int tile) {
    const Vec3 place = table_->view->tiles.tile(tile).position();
    const Vec2 canvas = WidgetSystem::current()->toCanvas(Vec2(table_->view->shownCamera()->worldToScreen(place)));
    effect.object().setPosition({canvas.x, canvas.y, 0});
    effect.object().setActive(true);
    effect.play();
}

Task WinningScene::playWinningEffect(int e, int p) {
    Playing &table = *table_;
    Client &client = table.client;
    const Player &winner = client.at(p);
    table.winningEffectPlaying = e;
    co_await seconds(table.hud->labelSeconds());
    const std::vector<Tile> &winning = winner.isFlowerWin ? winner.flower : winner.hand; // its last tile was drawn
    const bool drew = winner.max_win_hand.self_pick && !winning.empty();
    const int drawn = drew ? winning.back().value : -1;
    if (drew) {
        sound(&SoundManager::playTsumoEffect, e);
        table.view->tiles.play(drawn, "discard", 1);
        client.current_discard = Tile(drawn);
        co_await seconds(0.5);
        showEffect(*TouchEffect, drawn);
        co_await seconds(0.5);
    } else if (winner.isFlowerWin) {
        for (const Player &seat : client.player)
            if (seat.flower.size() == 1)
                client.current_discard = seat.flower.front();
    }
    if (client.current_discard.value >= 0)
        showEffect(*WinEffect[static_cast<std::size_t>(e)], client.current_discard.value);
    sound(&SoundManager::playWinningEffect, e);
    if (e == 0) {
        co_await seconds(1.5);
    } else if (e == 1) {
        co_await seconds(0.9);
        cameraShake(0.6f);
        co_await seconds(0.6);
    } else {
        table.view->setLight(0.3f);
        co_await seconds(1.5);
        cameraShake(1.3f);
        co_await seconds(1.3);
        table.turnOnTheLight = true;
    }
    co_await tilesFall(p, drawn);
    table.winningEffectPlaying = -1;
}

Task WinningScene::tilesFall(int p, int drawn) {
    Playing &table = *table_;
    const std::vector<Tile> hand = table.client.at(p).hand;
    const bool oneByOne = static_cast<int>(hand.size()) == table.client.deck.MAX_hand;
    const float hits = 0.8f * table.view->tiles.clips(0).clip("win")->length();
    bool first = true;
    for (const Tile &tile : hand) {
        if (tile.value == drawn)
            continue;
        table.view->tiles.play(tile.value, "win", 1);
        if (std::exchange(first, false) || oneByOne)
            start(table.delayTileHitSound(hits));
        if (oneByOne)
            co_await seconds(0.03);
    }
}

// --- The winner's hand.

void WinningScene::playWinningScene() {
    Playing &table = *table_;
    playBGM(BGMenum::Common);
    table.winningScene = true;
    // The table as it stands now becomes the background.
    const Input &input = Input::current();
    frozen_ = Renderer::current().createTarget(input.screenWidth(), input.screenHeight());
    Camera &camera = *table.view->shownCamera();
    camera.target = frozen_;
    World::current().system<StageSystem>()->draw();
    camera.target = nullptr;
    SnapShot->setTexture(frozen_);
    SnapShot->setSize(WidgetSystem::current()->canvasSize() + 2.0f);
    SnapShot->object().setActive(true);
    // The winner's own tiles are drawn over it.
    constexpr float kHeight = 0.36f;
    const TextureRef tiles = Renderer::current().createTarget(input.screenWidth(), static_cast<int>(kHeight * static_cast<float>(input.screenHeight())));
    table.view->winningCamera->target = tiles;
    WinnerTiles->setTexture(tiles);
    WinnerTiles->setSize(WidgetSystem::current()->canvasSize() * Vec2(1, kHeight));

    int p = table.client.turn_player;
    for (int others = 0; others < 3 && !table.client.at(p).isWinner; ++others)
        p = (p + 1) % 4;
    table.winningScenePlayer = p;
    start(playWinningHand(p));
}

Task WinningScene::playWinningHand(int p) {
    Playing &table = *table_;
    Player &winner = table.client.at(p);
    if (!winner.isWinner)
        co_return;
    table.setInputLock(true); // the scoring of the winner before has released it
    for (int x = 0; x < TileSet::kCount; ++x)
        table.view->tiles.setLayer(x, 0);
    if (winner.size() % 3 == 1 && !winner.max_win_hand.self_pick) // own flowers lie in their row
        winner.hand.push_back(table.client.current_discard);
    table.handRefresh(p);
    SnapShot->object().setActive(frozen_ != nullptr);
    table.view->winningCamera->setEnabled(true);
    start(playWinPattern(p));
}

std::string WinningScene::topText(int p) const {
    const Client &client = table_->client;
    const WinningHand &hand = client.player[static_cast<std::size_t>(client.pos2ply(p))].max_win_hand;
    const auto round = static_cast<std::size_t>(client.numRound / 4 % 4), number = static_cast<std::size_t>(client.numRound % 4);
    const int liable = hand.bao < 0 ? -1 : hand.bao % 10;
    const int loser = client.player[static_cast<std::size_t>(client.pos2ply(p))].isFlowerWin && liable >= 0 ? liable : client.turn_player;
    const auto winner = static_cast<std::size_t>(p), from = static_cast<std::size_t>(loser);
    if (settingLanguage() != 0) {
        constexpr const char *kWinds[] = {"East", "South", "West", "North"};
        return std::string(kWinds[round]) + " R " + std::to_string(number + 1) + ", " + kWinds[winner] + " Pos. " +
               (hand.self_pick ? "Self-Drawn" : std::string("Mahjong, Discarder: ") + kWinds[from] + " Pos.");
    }
    constexpr const char *kWinds[] = {"東", "南", "西", "北"}, *kNumbers[] = {"一", "二", "三", "四"};
    return std::string(kWinds[round]) + kNumbers[number] + "局　" + kWinds[winner] + "位" + (hand.self_pick ? "自摸" : std::string("食糊　") + kWinds[from] + "位放銃");
}

// One row for each, which appear one after the other.
void WinningScene::listPatterns(const std::vector<Pattern> &patterns) {
    layOutRows(*WinPatternGrid, patterns.size());
    SceneFiles &files = World::current().system<Scenes>()->files();
    const std::string variant(enumName(table_->rule.mj_type)), unit = table_->hud->getFanText();
    const int language = settingLanguage();
    for (std::size_t j = 0; j < patterns.size(); ++j) {
        auto made = files.instance("win_pattern");
        if (made.objects.empty())
            break;
        SceneObject &row = WinPatternGrid->object().addChild(std::move(made.objects.front()));
        Label &name = *row.child("Name")->component<Label>();
        name.setText(Localisation::current().text(numberedName("Fan" + variant, patterns[j].id, 3)));
        if (language == 0 || language == 2)
            name.setFontSize(language == 0 ? 60 : 40); // its row makes it fit
        row.child("Fan")->component<Label>()->setText(std::to_string(patterns[j].fan) + unit);
        if (TweenAlpha *fade = row.component<TweenAlpha>()) {
            fade->delay = kRowSeconds * static_cast<float>(j);
            fade->rewind();
            fade->playForward();
        }
    }
    WinPatternGrid->reposition();
}

Task WinningScene::playWinPattern(int p) {
    Playing &table = *table_;
    const WinningHand hand = table.client.at(p).max_win_hand;
    const MJ_TYPE type = table.rule.mj_type;
    WinTopText->setText(topText(p));
    while (WinPatternGrid->object().childCount() > 0)
        WinPatternGrid->object().child(std::size_t{0})->destroy();
    const std::string unit = table.hud->getFanText();
    TotalFan->setText(unit);
    TotalScore->setText("");
    WinningPanel->object().setActive(true);
    co_await seconds(kRowSeconds);
    listPatterns(hand.pattern);

    int total = 0, largest = 0;
    for (const Pattern &pattern : hand.pattern) {
        largest = std::max(largest, pattern.fan);
        total += pattern.fan;
        if (type == MJ_TYPE::ZUNGJUNG && total >= kZungJungLimit)
            total = std::max(largest, kZungJungLimit);
        TotalFan->setText(std::to_string(total) + unit);
        co_await seconds(kRowSeconds);
    }
    TotalScore->setText(std::to_string(scoreFactor(type, hand) * table.rule.fanToScore(total)));
    if (total >= table.rule.winEffectFan[1] && table.client.current_player == p) {
        Confetti->object().setActive(true);
        Confetti->play();
    }
    table.afterWin->hideButtons();
    if (table.client.current_player != p || table.tutorial || table.isReplay || table.isQuickGame)
        table.scoringReady = true;
    else
        table.afterWin->start(table.afterWin->play(total));
}

void WinningScene::SetScoringReady() {
    table_->scoringReady |= table_->winningScene;
}

void WinningScene::onclick_requestscoring() {
    if (isWinningPanelenable())
        table_->client.requestScoring();
}

// --- Points.

Task WinningScene::playScoring() {
    Playing &table = *table_;
    Client &client = table.client;
    closePanel();
    Confetti->object().setActive(false);
    table.setInputLock(true);
    table.hud->fillInfo();
    table.hud->countScores(client);
    co_await seconds(3);
    table.hud->updateLeading(client);
    const auto done = [table = table_] {
        if (table)
            table->scoringFinished = true;
    };
    const auto watched = [done, round = client.numRound] {
        ZIDezerozov::Flurry_NAS_InterstitialAdWatched(round);
        done();
    };
    if (table.autoPlay || !ZIDezerozov::AdCheck_OnGameRoundComplete(client.numRound) || !ZIDezerozov::ShowNewInterstitialAd(watched))
        done();
}

// The placings of the match; its button begins the next one.
void WinningScene::showPlacings() {
    closePanel();
    PlacingPanel->next = [this] {
        PlacingPanel->Close();
        PlacingPanel->object().setActive(false);
        table_->continueGame();
    };
    PlacingPanel->Open();
}
