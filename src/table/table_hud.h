// TableHud: the controls over the table: action buttons and their cursor, help buttons, timer, waits, the players'
// panels, labels and banners. It shows the mirror's state once a frame and hands clicks to the controller.
#pragma once

#include "engine/stage/camera.h"
#include "engine/widgets/button.h"
#include "engine/widgets/grid.h"
#include "engine/widgets/label.h"
#include "engine/widgets/panel.h"
#include "engine/widgets/particles.h"
#include "engine/widgets/scroll_bar.h"
#include "engine/widgets/sprite.h"
#include "foundation/core/user_setting_save.h"
#include "rules/player.h"
#include "table/tiles/ui_instruction_zorqa.h"

#include <array>

class Playing;
class Client;

class TableHud : public Component {
public:
    Ref<Panel> ActionPanel, TileWaitingPanel, TenpaiPanel, CountDownBarPanel, ChiPanel, OpeningPanel, InfoPanel;
    std::array<Ref<Button>, 6> ActionButton;
    Ref<Button> SuggestionButton, PatternButton, SkipTutorialButton, QuitGameButton, SettingButton, InfoButton;
    std::array<Ref<Sprite>, 4> ActionLabel, Reached;
    std::array<Ref<Label>, 4> TaiwanPaying;
    std::array<Ref<SceneObject>, 4> PlayerInfoPanel, PlayerInfoTaiwanPanel;
    Ref<SceneObject> UI_Description_Panel;
    Ref<Button> PatternSuggestionDesriptionButton;
    Ref<Button> ReportButton, MenuButton_Instruction; // shown where their windows exist
    Ref<Label> Gamemode, Playerid, TileWaitingTextRemain, TileWaitingTextFan;
    Ref<Particles> TenpaiParticle;
    Ref<Sprite> DrawGame, MouseCursor, Finger, TileWaitingBack;
    Ref<Label> AdviceLabel, TileWaitingTotal, RoundLabel, TimerLabel;
    Ref<Grid> TileWaitingGrid, ChiGrid;
    Ref<ProgressBar> Sprite_bar_green, Sprite_bar_red;
    Ref<SceneObject> Watering;
    Ref<Camera> TileWaitingCamera; // shows the solid tiles that the hand waits for ...
    Ref<TextureWidget> TileWaitingStrip; // ... here
    Ref<Camera> ChiCamera; // the same for the runs that a discard can make
    Ref<TextureWidget> ChiStrip;
    Ref<SceneObject> ChiTiles;
    Ref<UI_Instruction_Zorqa> UI_InstructionV2;

    void setUp(Playing &table);
    void tableInit(const UserSettingSave &look);
    void updateUI();

    // --- The action bar.
    bool actionButtonShown(int button) const;
    void markButton(int button); // the advised one; -1: none
    void showCursor(int button);
    void hideCursor();
    bool cursorShown() const { return MouseCursor->object().active(); }
    void lockButtons(bool locked); // those that the running game keeps stay free
    void hideForQuickGame();
    void showChiPanel(Tile discard, int ways);
    void hideChiPanel();

    // --- Help.
    void showPatterns(const std::vector<Pattern> &patterns, MJ_TYPE variant);
    void hidePatterns();
    bool patternPanelShown() const;
    void scrollPatterns(bool down);
    void showWaits();
    void hideWaits();
    std::string getFanText() const;  // the unit of a hand's value ...
    std::string getFan2Text() const; // ... and as a caption
    void hideArrows();

    // --- The players.
    void fillInfo();
    void updateLeading(Client &client);
    void updatePlayerScore(Client &client);
    void showInfo(bool shown);
    void showDescription(bool shown) { UI_Description_Panel->setActive(shown); }
    void countScores(const Client &client); // from what was shown last
    void tickScores(); // a counting score clicks
    void hideScores();

    // --- Time, finger, banners.
    void showTimer(float green, float red, float bank);
    void hideTimer() { CountDownBarPanel->object().setActive(false); }
    void moveFinger(float height); // 0 hides it
    void setup_fingerskin(int finger); // an MJFingerSkin
    float fingerHeight() const { return fingerHeight_; }
    void showDrawGame(bool shown) { DrawGame->object().setActive(shown); }
    void showOpening(int numRound, int numDealer);
    void hideOpening() { OpeningPanel->object().setActive(false); }
    Task playActionLabel(int seat, ACTION act);
    float labelSeconds() const;
    void hideForWinning();
    void showSkipTutorial(bool shown) { SkipTutorialButton->object().setActive(shown); }
    void useLanguage();

private:
    void updateTable();
    void updateHelp();
    void updateActions();
    void closeUpButtons();
    void updateLabels();
    void captionWaits();
    void showArrows();
    void showReached(int seat, bool shown);
    Vec2 onCanvas(Vec3 place) const; // of the table as it is shown
    void fillLedger(const Player &player, int seat);
    Label &infoLabel(int seat, const char *name) const;

    Ref<Playing> table_;
    std::array<Ref<Sprite>, 18> arrows_, marks_;
    std::array<Vec3, 6> buttonPlaces_{};
    std::array<std::string, 4> playerLastScore_; // as shown in the last frame
    std::array<int, 4> playerOldScore_{};        // points shown last, from which the hand's change is counted
    int waitsLeft_ = 0; // of all tiles that the hand would wait for
    float fingerHeight_ = 0;
    bool soundActionPlayed_ = false;
};
