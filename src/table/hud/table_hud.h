// TableHud: the controls over the table. It shows the mirror's state once a frame and hands clicks to the controller; the
// icons in the corners, the action buttons, the waits and the players' panel are parts with a class of their own.
#pragma once

#include "engine/widgets/button.h"
#include "engine/widgets/label.h"
#include "engine/widgets/panel.h"
#include "engine/widgets/particles.h"
#include "engine/widgets/scroll_bar.h"
#include "engine/widgets/sprite.h"
#include "engine/widgets/widget_tweens.h"
#include "foundation/core/user_setting_save.h"
#include "table/hud/action_bar.h"
#include "table/hud/corner_icons.h"
#include "table/hud/players_panel.h"
#include "table/hud/waiting_tiles.h"
#include "table/tiles/ui_instruction_zorqa.h"

#include <array>

class Playing;

class TableHud : public Component {
public:
    Ref<CornerIcons> icons;
    Ref<ActionBar> actions;
    Ref<WaitingTiles> waits;
    Ref<PlayersPanel> players;

    Ref<Button> SuggestionButton, PatternButton;
    Ref<Label> AdviceLabel;
    Ref<SceneObject> PatternCost, Watering, FingerPanel, FingerHint;
    Ref<UI_Instruction_Zorqa> UI_InstructionV2;
    std::array<Ref<Sprite>, 4> ActionLabel, Reached;
    Ref<Particles> TenpaiParticle;
    Ref<Sprite> DrawGame, Finger;
    Ref<Panel> OpeningPanel, CountDownBarPanel;
    Ref<TweenAlpha> Corners;
    Ref<Label> RoundLabel, TimerLabel;
    Ref<ProgressBar> Sprite_bar_green, Sprite_bar_red;

    void setUp(Playing &table);
    void tableInit(const UserSettingSave &look);
    void updateUI();
    void useLanguage();
    void hideForQuickGame();
    void hideForWinning();

    // --- Help.
    void showPatterns(const std::vector<Pattern> &patterns, MJ_TYPE variant);
    void hidePatterns();
    bool patternPanelShown() const;
    void scrollPatterns(bool down);
    void showWaits();
    void hideArrows() { waits->hideArrows(); }
    std::string getFanText() const;  // the unit of a hand's value ...
    std::string getFan2Text() const; // ... and as a caption
    void fillInfo();

    // --- Time, finger, banners.
    void showTimer(float green, float red, float bank);
    void hideTimer() { CountDownBarPanel->object().setActive(false); }
    void moveFinger(float height); // 0 hides it
    void setup_fingerskin(int finger); // an MJFingerSkin
    float fingerHeight() const { return fingerHeight_; }
    void showDrawGame(bool shown) { DrawGame->object().setActive(shown); }
    void showOpening(int numRound);
    void hideOpening() { OpeningPanel->object().setActive(false); }
    Task playActionLabel(int seat, ACTION act);
    float labelSeconds() const;

private:
    void makeRoomForScores();
    void updateTable();
    void updateHelp();
    void updateLabels();
    void showReached(int seat, bool shown);
    Vec2 onCanvas(Vec3 place) const; // of the table as it is shown

    Ref<Playing> table_;
    float fingerHeight_ = 0;
};
