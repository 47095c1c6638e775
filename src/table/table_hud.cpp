#include "table/table_hud.h"

#include "base/log.h"
#include "engine/platform/input.h"
#include "engine/platform/localisation.h"
#include "engine/scene/scenes.h"
#include "engine/widgets/widget_system.h"
#include "engine/widgets/widget_tweens.h"
#include "foundation/core/text_form.h"
#include "table/panels/hand_gen.h"
#include "table/playing.h"
#include "table/scene_parts.h"
#include "table/sound.h"
#include "table/table_services.h"
#include "table/winning_scene.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdio>

SCENE_FIELDS(TableHud, ActionPanel, TileWaitingPanel, TenpaiPanel, CountDownBarPanel, ChiPanel, OpeningPanel, InfoPanel, ActionButton)
SCENE_FIELDS(TableHud, SuggestionButton, PatternButton, SkipTutorialButton, QuitGameButton, SettingButton, InfoButton, ActionLabel, Reached)
SCENE_FIELDS(TableHud, TaiwanPaying, PlayerInfoPanel, DrawGame, MouseCursor, Finger, TileWaitingBack, AdviceLabel, TileWaitingTotal, RoundLabel)
SCENE_FIELDS(TableHud, TimerLabel, TileWaitingGrid, ChiGrid, Sprite_bar_green, Sprite_bar_red, Watering, UI_InstructionV2)
SCENE_FIELDS(TableHud, PlayerInfoTaiwanPanel, UI_Description_Panel, PatternSuggestionDesriptionButton, Gamemode, Playerid, TileWaitingTextRemain)
SCENE_FIELDS(TableHud, TileWaitingTextFan, TenpaiParticle, TileWaitingCamera, TileWaitingStrip, ReportButton, MenuButton_Instruction)
SCENE_FIELDS(TableHud, ChiCamera, ChiStrip, ChiTiles)

namespace {

constexpr Color kWhite = Color::white(), kRed = namedColor("alarm"), kBlue = namedColor("calm");

std::string word(std::string_view key) {
    return Localisation::current().text(key);
}

SceneObject *copyOf(const char *templateName, const std::string &attributes, SceneObject &parent) {
    auto made = World::current().system<Scenes>()->files().instance(templateName, attributes);
    for (const std::string &error : made.errors)
        Log::error(error);
    return made.objects.empty() ? nullptr : &parent.addChild(std::move(made.objects.front()));
}

void clear(SceneObject &parent) {
    while (parent.childCount() > 0)
        parent.child(std::size_t{0})->destroy();
}

// What the camera sees is shown by the widget, as sharp as the screen.
void film(Camera &camera, TextureWidget &picture) {
    const Vec2 pixels = picture.size() * static_cast<float>(Input::current().screenHeight()) / WidgetSystem::current()->canvasSize().y;
    camera.target = Renderer::current().createTarget(static_cast<int>(pixels.x), static_cast<int>(pixels.y));
    camera.setEnabled(false);
    picture.setTexture(camera.target);
}

} // namespace

void TableHud::setUp(Playing &table) {
    table_ = &table;
    for (int i = 0; i < 6; ++i) {
        Button &button = *ActionButton[static_cast<std::size_t>(i)];
        button.clicked = Callback([this, i] { table_->actionButtonClick(i); });
        buttonPlaces_[static_cast<std::size_t>(i)] = button.object().localPosition();
    }
    SuggestionButton->clicked = Callback(&table, &Playing::suggestionEvent);
    PatternButton->clicked = Callback(&table, &Playing::patternEvent);
    SkipTutorialButton->clicked = Callback(&table, &Playing::skipTutotialEvent);
    QuitGameButton->clicked = Callback(&table, &Playing::quitGameEvent);
    ReportButton->clicked = Callback(&table, &Playing::reportGameEvent);
    SettingButton->clicked = Callback([] { TableServices::current().OpenSettings(); });
    MenuButton_Instruction->clicked = Callback(&table, &Playing::UIInstruction_Button_OnClick);
    InfoButton->pressed = Callback([this] {
        if (!table_->inputLocked() && table_->client.gameStart)
            showInfo(true);
    });
    InfoButton->released = Callback([this] {
        if (!table_->client.gameFinish) // then the same panel counts the points
            showInfo(false);
    });
    PatternSuggestionDesriptionButton->pressed = Callback([this] { showDescription(!table_->inputLocked() && table_->client.gameStart); });
    PatternSuggestionDesriptionButton->released = Callback([this] { showDescription(false); });
    film(*TileWaitingCamera, *TileWaitingStrip);
    film(*ChiCamera, *ChiStrip);
    UI_InstructionV2->Init();
    UI_InstructionV2->closed = [this] { table_->hidePatternSuggestion(); };
    for (std::size_t i = 0; i < arrows_.size(); ++i) {
        SceneObject *arrow = copyOf("tenpai_arrow", "", TenpaiPanel->object());
        arrows_[i] = arrow->component<Sprite>();
        marks_[i] = arrow->child(std::size_t{0})->component<Sprite>();
    }
    hideArrows(); // a match that is taken up again sets the table later
}

void TableHud::setup_fingerskin(int finger) {
    constexpr const char *kFingers[] = {"finger", "finger_red", "finger_jade", "finger_gold", "finger_glove", "finger_lacquer", "finger_ink", "finger_cat", "finger_henna"};
    if (finger < 0 || finger >= static_cast<int>(std::size(kFingers)))
        return;
    Finger->setAtlasName(kFingers[finger]); // each has one of its own
    Finger->setSpriteName(kFingers[finger]);
}

void TableHud::tableInit(const UserSettingSave &look) {
    setup_fingerskin(look.fingerskin);
    useLanguage();
    moveFinger(0);
    hideArrows();
    hideTimer();
    hideChiPanel();
    hideCursor();
    hideOpening();
    hidePatterns();
    showDrawGame(false);
    InfoPanel->object().setActive(false);
    hideWaits();
    for (const auto &label : ActionLabel)
        label->object().setActive(false);
    soundActionPlayed_ = false;
    const bool offline = UI_Config::IsSingle_QuickGame, free = !table_->tutorial && !table_->isQuickGame;
    QuitGameButton->object().setActive(free || offline);
    InfoButton->object().setActive(free || offline || table_->tutorial);
    PatternSuggestionDesriptionButton->object().setActive(free || offline || table_->tutorial);
    ReportButton->object().setActive(free && UI_Manager_For_Playing::reportWindow());
    SettingButton->object().setActive(!table_->tutorial && !table_->isReplay && TableServices::current().hasSettings());
    MenuButton_Instruction->object().setActive(!table_->isQuickGame && table_->UI_Instruction_All_Panel);
    showDescription(false);
    TenpaiParticle->object().setActive(false);
}

// What is called at the table stands in the player's script.
void TableHud::useLanguage() {
    const std::string calls = word("SpriteAtlas_Calls");
    for (const auto &label : ActionLabel)
        label->setAtlasName(calls);
    for (const auto &button : ActionButton)
        button->component<Sprite>()->setAtlasName(calls);
    DrawGame->setAtlasName(calls);
    captionWaits();
}

std::string TableHud::getFanText() const {
    return word(table_->rule.mj_type == MJ_TYPE::ZUNGJUNG ? "Playing.Score" : "Playing.Fan");
}

std::string TableHud::getFan2Text() const {
    return word(table_->rule.mj_type == MJ_TYPE::ZUNGJUNG ? "Playing.Score2" : "Playing.Fan2");
}

void TableHud::captionWaits() {
    TileWaitingTextRemain->setText(word("Playing.Remain") + ":");
    TileWaitingTextFan->setText(getFan2Text() + ":");
    TileWaitingTotal->setText(word("Playing.TileRemain") + ": " + std::to_string(waitsLeft_));
}

void TableHud::updateUI() {
    updateTable();
    if (table_->client.gameStart) {
        updateHelp();
        updateActions();
        updateLabels();
    } else {
        ActionPanel->object().setActive(false);
        if (cursorShown())
            hideCursor();
    }
}

// What stands on the table itself.
void TableHud::updateTable() {
    Client &client = table_->client;
    TableView &view = *table_->view;
    const int left = client.deck.tileRemain();
    view.tileRemainText->setText(std::to_string(left));
    view.tileRemainText->setColor(left <= 10 ? kRed : kWhite);
    for (std::size_t i = 0; i < 4; ++i)
        view.playerPointText[i]->setText(std::to_string(client.player[i].point));
    const int seat = std::max(client.pos2ply(client.turn_player), 0);
    view.turnPlayerArrow->setLocalAngles({0, TileLayout::turnOf(seat), 0});

    bool marked = client.actionAvailableDelay > 0 && !client.isTurnPlayer();
    if (client.gameFinish && !table_->winningScene && !client.drawGame && !client.tp().isWinner)
        marked |= std::ranges::all_of(client.player, [](const Player &p) { return !p.isWinner || p.max_win_hand.winningEffect < 0; });
    const int value = client.current_discard.value;
    view.discardMarker->setActive(marked && value >= 0);
    if (marked && value >= 0) {
        view.discardMarker->setPosition(view.tiles.tile(value).position());
        view.discardMarker->setAngles({0, TileLayout::turnOf(seat), 0});
    }
}

void TableHud::updateHelp() {
    Client &client = table_->client;
    const Player &human = client.player[0];
    const bool mustDiscard = client.isTurnPlayer() && client.readyToDiscard;
    const bool none = table_->timeMode || !table_->hasAdvice() || table_->isQuickGame || human.reached || table_->fingerDrawing || client.gameFinish;
    const bool advice = !none && !table_->AISuggestion && (client.actionAvailable > 0 || mustDiscard);
    const bool hint = !none && mustDiscard && human.isPatternSuggestion;
    SuggestionButton->object().setActive(advice);
    PatternButton->object().setActive(hint);
    AdviceLabel->object().parent()->setActive(advice || hint);
    AdviceLabel->setText(std::to_string(table_->getAdvice()));
    Watering->setActive(isTaiwanese(table_->rule.mj_type) && human.watering);
}

void TableHud::updateActions() {
    Client &client = table_->client;
    const int available = client.actionAvailable;
    const bool shown = available > 0 && !client.player[0].reached && !table_->fingerDrawing && !client.resumeGame && !client.gameFinish && !table_->isReplay;
    ActionPanel->object().setActive(shown);
    if (!shown) {
        soundActionPlayed_ = table_->actionUIFinished = false; // the next offer takes the focus again
        if (cursorShown())
            hideCursor();
        return;
    }
    if (!std::exchange(soundActionPlayed_, true)) {
        sound(&SoundManager::playAction);
        if (table_->tutorial && table_->tutorialStep == 1)
            table_->tutorialSetStep(2);
    }
    const bool own = client.isTurnPlayer();
    ActionButton[0]->object().setActive(table_->cancelOnly || client.flowerWinChance || !own);
    for (int b = 0; b < 5; ++b)
        ActionButton[static_cast<std::size_t>(b + 1)]->object().setActive((available >> b & 1) && !table_->cancelOnly);
    closeUpButtons();
    if (cursorShown())
        showCursor(table_->keyActionSelect); // the bar has found its place by now
    if (table_->keyControl && !std::exchange(table_->actionUIFinished, true)) {
        table_->keyActionSelect = (available >> 1) & 4;
        // On the own turn it stays in the hand when the button is not there, and while a kan is offered or a tile is chosen.
        if (!own || (!(available & kKanBit) && !table_->cancelOnly && actionButtonShown(table_->keyActionSelect))) {
            showCursor(table_->keyActionSelect);
            table_->tile_selected = -1;
            table_->keySelect = true;
        }
    }
}

void TableHud::updateLabels() {
    for (int seat = 0; seat < 4; ++seat) {
        Player &player = table_->client.player[static_cast<std::size_t>(seat)];
        if (player.lastAction != ACTION::UNKNOWN && player.lastAction != ACTION::CANCEL && player.lastAction != ACTION::AGARI)
            start(playActionLabel(seat, std::exchange(player.lastAction, ACTION::UNKNOWN)));
        showReached(seat, player.reached && !table_->winningScene);
    }
}

// From the right, without gaps. On the own turn the first two places are left to the drawn tile, which rises there.
void TableHud::closeUpButtons() {
    std::size_t place = table_->client.isTurnPlayer() ? 2 : 0;
    for (const auto &button : ActionButton)
        if (button->object().activeSelf())
            button->object().setLocalPosition(buttonPlaces_[std::min<std::size_t>(place++, 5)]);
}

Vec2 TableHud::onCanvas(Vec3 place) const {
    return WidgetSystem::current()->toCanvas(Vec2(table_->view->shownCamera()->worldToScreen(place)));
}

// A stick on the table's rim before the player; the human's own rim lies below the hand.
void TableHud::showReached(int seat, bool shown) {
    SceneObject &stick = Reached[static_cast<std::size_t>(seat)]->object();
    stick.setActive(shown);
    if (!shown)
        return;
    constexpr float kLowest = -290;
    constexpr Vec3 kRim{0, 0.025f, -0.405f}, kAlong{0.05f, 0, 0};
    const Vec2 place = onCanvas(TableView::turned(kRim, seat)), along = onCanvas(TableView::turned(kRim + kAlong, seat)) - place;
    stick.setPosition({place.x, std::max(place.y, kLowest), 0});
    stick.setLocalAngles({0, 0, glm::degrees(std::atan2(along.y, along.x))});
}

// --- The action bar.

bool TableHud::actionButtonShown(int button) const {
    return ActionButton[static_cast<std::size_t>(button)]->object().active();
}

void TableHud::markButton(int button) {
    for (int i = 0; i < 6; ++i)
        ActionButton[static_cast<std::size_t>(i)]->setNormalColor(i == button ? TableView::csuggest : kWhite);
}

void TableHud::showCursor(int button) {
    for (int i = 0; i < 6; ++i)
        ActionButton[static_cast<std::size_t>(i)]->onHover(i == button);
    MouseCursor->object().setActive(true);
    MouseCursor->object().setPosition(ActionButton[static_cast<std::size_t>(button)]->object().position() + Vec3(-20, 20, 0));
}

void TableHud::hideCursor() {
    for (const auto &button : ActionButton)
        button->onHover(false);
    MouseCursor->object().setActive(false);
}

void TableHud::lockButtons(bool locked) {
    QuitGameButton->setInteractable(!locked || table_->isReplay || table_->isQuickGame);
    for (const auto &button : {SettingButton, InfoButton, PatternSuggestionDesriptionButton})
        button->setInteractable(!locked || table_->isQuickGame);
}

void TableHud::hideForQuickGame() {
    for (const auto &button : {SettingButton, InfoButton, QuitGameButton, SuggestionButton, PatternButton, PatternSuggestionDesriptionButton, ReportButton,
                               MenuButton_Instruction})
        button->object().setActive(false);
    hidePatterns();
}

void TableHud::showChiPanel(Tile discard, int ways) {
    hideChiPanel();
    const float pitch = ChiGrid->cell.x * 2 * ChiCamera->orthographicSize / ChiStrip->size().y; // from choice to choice
    const Vec3 middle = Vec3(0, 0, TileLayout::handStart.z);
    float choice = -0.5f * static_cast<float>(std::popcount(static_cast<unsigned>(ways)) - 1);
    for (const int way : kChiWays) {
        if (!(ways & way))
            continue;
        const int first = way == 1 ? -2 : way == 2 ? -1 : 0;
        for (int j = 0; j < 3; ++j) {
            const float lifted = first + j == 0 ? 0.006f : 0; // the claimed tile stands out
            TileModel::stand("Chi" + std::to_string(way), *ChiTiles, middle + Vec3(choice * pitch + static_cast<float>(j - 1) * TILEWIDTH, lifted, 0),
                             table_->view->tiles.style(), discard.type() + first + j, layerNumber("ChiLayer"));
        }
        choice += 1;
        copyOf("chi_choose", "", ChiGrid->object())->component<Button>()->clicked = Callback([this, way] { table_->ChiPanel_ChiObjectButton_OnClick(way); });
    }
    ChiCamera->setEnabled(true);
    ChiPanel->object().setActive(true);
    ChiGrid->reposition();
}

void TableHud::hideChiPanel() {
    ChiPanel->object().setActive(false);
    ChiCamera->setEnabled(false);
    clear(ChiGrid->object());
    clear(*ChiTiles);
}

// --- Help.

void TableHud::hideArrows() {
    TenpaiPanel->setAlpha(0);
}

// Over each tile whose discard leaves the hand waiting: red when one of the waits is worth a win.
void TableHud::showArrows() {
    const Client &client = table_->client;
    const Player &human = client.player[0];
    const int size = human.size();
    const bool mustDiscard = size % 3 == 2 && !client.gameFinish && !human.reached;
    for (int k = 0; k < static_cast<int>(arrows_.size()); ++k) {
        const auto at = static_cast<std::size_t>(k);
        const bool waits = mustDiscard && k < size && k < static_cast<int>(human.ready_hand.size()) && !human.ready_hand[at].empty();
        arrows_[at]->object().setActive(waits);
        if (!waits)
            continue;
        const SceneObject &tile = table_->view->tiles.tile(human.tile_value(k));
        const Vec3 top = tile.position() + tile.localScale() * Vec3(0, 0.046f, -0.012f);
        const Vec2 place = WidgetSystem::current()->toCanvas(Vec2(table_->view->playerCamera->worldToScreen(top)));
        arrows_[at]->object().setPosition({place.x, place.y + 22, 0});
        const bool worth = std::ranges::any_of(human.ready_hand[at], [&](const Tile &wait) {
            return human.sea_type_remain[static_cast<std::size_t>(wait.type())] >= 1 && wait.fan >= human.fanNeed;
        });
        marks_[at]->setColor(worth ? kRed : kBlue);
    }
    TenpaiPanel->setAlpha(table_->fingerDrawingChecked && !table_->fingerDrawing ? 1 : 0);
}

void TableHud::showWaits() {
    showArrows();
    const Player &human = table_->client.player[0];
    const int selected = table_->tile_selected;
    if (selected < 0 || table_->kanChoosing || !table_->client.isTurnPlayer())
        return; // what was shown stays
    const std::vector<Tile> *waits = selected < static_cast<int>(human.ready_hand.size()) ? &human.ready_hand[static_cast<std::size_t>(selected)] : nullptr;
    const bool shown = waits && !waits->empty() && !table_->client.gameFinish;
    if (!shown)
        return hideWaits();
    TileWaitingPanel->object().setActive(true);
    TileWaitingCamera->setEnabled(true);
    if (HandGen *strip = HandGen::share)
        strip->gen(*waits);
    clear(TileWaitingGrid->object());
    waitsLeft_ = 0;
    for (const Tile &wait : *waits) {
        const int left = human.sea_type_remain[static_cast<std::size_t>(wait.type())];
        waitsLeft_ += left;
        SceneObject *row = copyOf("tile_waiting", "", TileWaitingGrid->object());
        row->child("Remain")->component<Label>()->setText(std::to_string(left));
        row->child("Fan")->component<Label>()->setText(std::to_string(wait.fan));
    }
    captionWaits();
    const float width = std::max(static_cast<float>(waits->size()), 3.0f) * TileWaitingGrid->cell.x + 176;
    for (const auto &caption : {TileWaitingTextRemain, TileWaitingTextFan})
        caption->object().setLocalPosition({46 - width / 2, caption->object().localPosition().y, 0});
    TileWaitingBack->setWidth(width);
    // Beside the table, where it hides no tile of the player's.
    TileWaitingPanel->object().setLocalPosition({-WidgetSystem::current()->canvasSize().x / 2 + 96 + width / 2, 210, 0});
    TileWaitingGrid->reposition();
    // A short row of solid tiles begins where one of five does, the grid's is centred.
    const float missing = std::max(5 - static_cast<float>(waits->size()), 0.0f);
    const Vec3 middle = TileWaitingGrid->object().localPosition(), at = TileWaitingStrip->object().localPosition();
    TileWaitingStrip->object().setLocalPosition({middle.x + missing / 2 * TileWaitingGrid->cell.x, at.y, 0});
}

void TableHud::hideWaits() {
    TileWaitingPanel->object().setActive(false);
    TileWaitingCamera->setEnabled(false);
    if (HandGen *strip = HandGen::share)
        strip->clear();
}

bool TableHud::patternPanelShown() const {
    return UI_InstructionV2->object().active();
}

void TableHud::hidePatterns() {
    UI_InstructionV2->Close();
}

void TableHud::showPatterns(const std::vector<Pattern> &patterns, MJ_TYPE variant) {
    UI_InstructionV2->Open();
    UI_InstructionV2->setList(patterns, variant);
}

void TableHud::scrollPatterns(bool down) {
    const int count = UI_InstructionV2->Count();
    const float step = count >= 4 ? 1 / static_cast<float>(count - 3) : 0.2f;
    UI_InstructionV2->Scroll(down ? step : -step);
}

// --- Time, finger, banners.

void TableHud::showTimer(float green, float red, float bank) {
    CountDownBarPanel->object().setActive(true);
    Sprite_bar_green->setValue(std::clamp(green, 0.0f, 1.0f));
    Sprite_bar_red->setValue(std::clamp(red, 0.0f, 1.0f));
    char text[16];
    std::snprintf(text, sizeof(text), "%.1f", static_cast<double>(bank));
    TimerLabel->setText(text);
}

void TableHud::moveFinger(float height) {
    fingerHeight_ = height;
    SceneObject &finger = Finger->object();
    finger.setActive(height > 0);
    const Vec3 at = finger.localPosition();
    finger.setLocalPosition({at.x, height - 540, at.z});
}

void TableHud::showOpening(int numRound, int numDealer) {
    constexpr const char *kNumbers[] = {"一", "二", "三", "四"}, *kWords[] = {"East", "South", "West", "North"};
    const int wind = numRound / 4 % 4, hand = numRound % 4;
    const Localisation &words = Localisation::current();
    (void)numDealer;
    RoundLabel->setText(words.language() == "en-US" ? std::string(kWords[wind]) + " " + std::to_string(hand + 1)
                                                    : words.text("Position" + std::to_string(wind)) + kNumbers[hand] + "局");
    OpeningPanel->object().setActive(true);
}

float TableHud::labelSeconds() const {
    const TweenAlpha *fade = ActionLabel[0]->component<TweenAlpha>();
    return fade ? fade->delay + fade->duration : 1;
}

Task TableHud::playActionLabel(int seat, ACTION act) {
    const Client &client = table_->client;
    const Player &turn = client.player[static_cast<std::size_t>(std::max(client.pos2ply(client.turn_player), 0))];
    const bool drew = &turn == &client.player[static_cast<std::size_t>(seat)] && !turn.isFlowerWin;
    Sprite &label = *ActionLabel[static_cast<std::size_t>(seat)];
    switch (act) {
    case ACTION::CHI: label.setSpriteName("ActionChi"); break;
    case ACTION::PON: label.setSpriteName("ActionPon"); break;
    case ACTION::KAN: label.setSpriteName("ActionKan"); break;
    case ACTION::REACH: label.setSpriteName("ActionReach"); break;
    case ACTION::AGARI: label.setSpriteName(drew ? "ActionTsumo" : "ActionRon"); break;
    default: label.setSpriteName(""); break;
    }
    label.makePixelPerfect();
    label.object().setActive(true);
    TweenAlpha &fade = *label.component<TweenAlpha>();
    fade.rewind();
    fade.playForward();
    if (act == ACTION::REACH) {
        SceneObject &marker = *table_->view->pTenpai[static_cast<std::size_t>(seat)];
        marker.setActive(true);
        const Vec2 place = onCanvas(marker.position());
        TenpaiParticle->object().setPosition({place.x, place.y, 0});
        TenpaiParticle->object().setActive(true);
        TenpaiParticle->play();
    }
    co_await until([&fade] { return fade.factor() >= 1; });
    label.object().setActive(false);
}

void TableHud::hideForWinning() {
    InfoPanel->object().setActive(false);
    showDescription(false);
    hideTimer();
    SuggestionButton->object().setActive(false);
    PatternButton->object().setActive(false);
    AdviceLabel->object().parent()->setActive(false);
    hideWaits();
    hideArrows();
    hideChiPanel();
    hideOpening();
    moveFinger(0);
}
