// Playing: the controller of the table. Once a frame it lets the mirror apply what the engine said, shows what changed,
// one thing after the other, and turns the human's touches and keys into messages. What the table looks like is in
// TableView, the controls over it in TableHud, the end of a hand in WinningScene.
//
// A match: initGame, then hand after hand tableInit (empty table), gameStart (the deal), turns, the end of the hand, and
// NEXT_GAME until the last wind's dealer has lost; then loadResultScene.
#pragma once

#include "engine/platform/input.h"
#include "foundation/ui/ui_config.h"
#include "table/engine/table_steps.h"
#include "table/table_surroundings.h"
#include "table/view/table_view.h"

class AfterWin;
class Label;
class TableHelpWindow;
class TableHud;
class UI_Control;
class WinningScene;

class Playing : public Component, public TableShow {
public:
    enum class PlayingSpeed { Veryslow, Slow, Normal, Fast, Veryfast };
    static constexpr int FRAMERATE = 30;
    static Playing *share() { return registered_.get(); }

    Playing();

    // --- The table and its two sides.
    Rule rule;
    TableSurroundings engineSide, mirrorSide;
    Server server;
    Client client;
    TableSteps steps;
    Ref<TableView> view;
    Ref<TableHud> hud;
    Ref<WinningScene> winning;
    Ref<AfterWin> afterWin;
    BattleData &battle() { return mirrorSide.battle(); }
    BattleData quickRecord; // a quick game's own: the files of an interrupted match stay as they are

    // --- The match.
    void initGame(MJ_TYPE mj_type, int fan, bool isTimeMode);
    void startQuickGame(MJ_TYPE mjtype);
    void startTutorial();
    void continueGame(); // the next match of the same kind
    void stopPlay();     // ends every animation and wait of the table
    void resumeGame();
    void resumeGameFromFile();
    void setPlayingSpeed(PlayingSpeed targetSpeed);
    void switchPlayingSpeed(int targetSpeed); // -1: the next one
    void settingOnChanged();
    int getPenalty();
    void quitGame();
    void replayGame(int speed);         // the hand that the record holds, from its deal
    void setReplayingSpeed(int speed); // 0 to 4: each is the playing speed one step faster
    void quitReplay();
    void loadResultScene();
    void LoadScene_LoginScene();

    // --- The signed-in player; 0 and nothing when there is none.
    int PLY_ID() const;
    int Advice01Current() const;
    int Advice02Current() const;
    std::string Password() const;

    bool tutorial = false, isQuickGame = false, isContinue = false, timeMode = false, isReplay = false, Playing_Replay = false, Ispause = false;
    bool isQuitGame = false;
    int tutorialStep = 0;
    PlayingSpeed playingSpeed = PlayingSpeed::Slow;
    struct Pace {
        float drawTileDelay = 0.2f, drawTileSpeed = 2, discardTileSpeed = 2, AIThinkTime = 0, actionDelayTime = 0.5f, openingTime = 4, drawFlowerTime = 0.5f;
    } pace;

    // --- One hand.
    void tableInit() override;
    void gameStart();
    void handRefresh(int pos); // by wind
    void refreshHuman() { handRefresh(client.current_player); }
    void refreshAll();
    void hand_sort(int pos);
    bool initHandFinish() const override { return handShown_; }
    Task delayTileHitSound(float t);
    Task ReplayFingerAction(std::function<void()> action);

    // --- The human's turn.
    void actionButtonClick(int button);
    void discardTile(int index);
    void ChiPanel_ChiObjectButton_OnClick(int way);
    void setInputLock(bool lock);
    bool inputLocked() const { return inputLock; }
    bool IsChiChoose() const { return chiChoosing; }
    bool goNext();
    int checkhandtileislock(int index);
    void checkSelfCommand();

    // --- Help.
    int getAdvice();
    bool hasAdvice() { return tutorial || getAdvice() > 0; }
    bool toggleAISuggestion(int enable);
    void showSuggestion();
    void suggestionEvent();
    void showPatternSuggestion();
    void patternEvent();
    void hidePatternSuggestion();

    // --- Developer switches. Labels that the scene need not have show their state.
    bool RELEASE = true; // without the developers' panels; the build setting table.developer brings them
    void SetDebugNumberText(const std::string &text) { showOnLabel("DebugNumber", text); }
    void AppendDebugNumberText(const std::string &text);
    bool toggleAutoPlay(bool forceOn);
    bool toggleOldAI();
    void toggleMenzen();
    void UpdatePlayerKeepMenzen();
    void AutoLoop();
    void deckPreset(int x);
    void toggleStunSetting();
    void StunValue(std::string_view button);
    void toggleAgariSetting();
    void AgariValue(std::string_view button);
    void functionTest() { tutorialSetStep(1); }
    void showResumeDebugPanel() { showPanel("ResumeDebugPanel", true); }
    void hideResumeDebugPanel() { showPanel("ResumeDebugPanel", false); }
    int stunMin = 0, stunMax = 0, aiAgariValue = 300;

    // --- Dialogs and windows. Of the windows over the table one is current: the back key closes it.
    Ref<UI_Control> CurrentWindow;
    Ref<TableHelpWindow> UI_Instruction_All_Panel; // may be missing, and its button with it
    void quitGameEvent();
    void reportGameEvent();
    void UIInstruction_Button_OnClick();
    void closeCurrentWindow();
    void backKey(); // closes what is open, otherwise asks whether to quit
    void OnChangeLanguage();
    void tutorialSetStep(int step);
    bool tutorialBoxIsOpen() const;
    void tutorialBoxClose();
    void skipTutotialEvent();

    // --- State that the parts of the table share.
    bool keyControl = false, keyConfirm = false, keySelect = false;
    int keyActionSelect = 0, keyChiWay = -1;
    int tile_selected = -1, tile_selected_backup = -1, checkValue = -1;
    bool isTimesUp = false, fingerDrawing = false, fingerDrawingChecked = false;
    bool cancelOnly = false, chiChoosing = false, ponChoosing = false, kanChoosing = false, reachChoosing = false;
    bool winningScene = false, winningSceneReady = false, winningSceneFinished = false, scoringReady = false, scoringFinished = false;
    int winningScenePlayer = 0;
    bool turnOnTheLight = false;
    int winningEffectPlaying = -1;
    bool autoPlay = false, AISuggestion = false, AIDebug = false, oneTimeSuggestion = true, isKeepMenzen = true, patternPaid = false;
    bool actionUIFinished = false;
    float playerTimerBackup = 0;

    void onCreate() override;
    void onStart() override;
    void onFrame() override;
    void onDestroy() override;

    // What the mirror tells the picture.
    void feedBegins() override;
    void feedEnded() override;
    void resumeRefused() override;
    bool replayPaused() const override { return Ispause && Playing_Replay; }

private:
    static inline Ref<Playing> registered_;
    void noteMode();
    void usePace(PlayingSpeed targetSpeed);

    // --- The frame's steps.
    void vibrateWithCamera();
    void keys();
    void keysOnButtons();
    void keysInHand();
    void cycleChiWay(bool right);
    bool humanInput(); // false: the tutorial ends the frame
    void playReached();
    void actionPerformed();
    void endOfHand();
    void endOfReplay();
    void nextWinner();
    bool stepAfterHand();
    bool afterScoring();
    void flyDiscard();
    bool confirmWentDown() const;
    bool isClick() const;
    bool isRelease() const;
    Vec2 pointer() const;

    // --- Choices.
    void selectByTouch();
    void selectByKey();
    void moveSelection(bool right);
    void selectLastOpenTile();
    void checkHighlight(bool withPointer);
    bool commit();
    void commitChi();
    bool chiWayOfPick(int &way);
    bool needsFive(int way) const;
    void lockExcept(const std::vector<int> &indexes);
    std::vector<int> redAndPlain(int kind) const;
    void endChoice();
    void closeChoices();
    void clickPass();
    void clickChi();
    void clickPon();
    void clickKan();
    void clickWin();
    void clickReach();
    bool choosing() const { return chiChoosing || ponChoosing || kanChoosing || reachChoosing; }
    bool tutorialRefuses(int index);
    std::array<int, 2> chiWayTiles(int way) const;
    int chiPartner() const;

    // --- Draws and discards.
    Task delayDraw();
    Task discardTileExecute(int tileNum);
    void decideFinger();
    void moveFinger(float height); // 0 hides it
    void dragFinger();
    void endFinger();

    // --- Time.
    void playerTimerStart();
    void playerTimerStop();
    void playerTimesUp();
    void tickTimer(float seconds);

    // --- The deal.
    Task playOpening();
    Task getInitHand();
    Task playDrawGame();
    Task soundInit();
    void useAdvice();

    // --- What developers see.
    static void showPanel(const char *name, bool shown);
    static void togglePanels(std::initializer_list<const char *> names);
    static Label *labelNamed(const char *object);
    static void showOnLabel(const char *object, const std::string &text);

    // --- Boxes and windows.
    Task showQuitGameBox();
    Task Bug_Report_Box();
    void unlockInput();
    void openReport(const std::string &data, int ply_lv, int variant);
    void skipTutorial();
    void leaveTutorial();
    void leaveForMainMenu();

    bool handShown_ = false;
    bool inputLock = false, isHolding = false, gameStartFinish = true, gameFinishDone = false, playerTimerStarted = false;
    float keyUpHold = 1, keyLeftRightHold = 0;
    int chiSelected = -1;
    bool chipanel_chiobject_selected = false, helpReady_ = false;
    int tileMoving = -1;
    Vec3 tileMovingStart{0}, tileMovingEnd{0};
    Vec2 fingerPos{0};
};
