// HumanTurn: what the human does with its hand. A tile is selected and thrown, an action button pressed, the choice that it
// opens answered, all of it by finger, mouse or keys and within the time that match play gives.
#pragma once

#include "table/turn/hand_choice.h"
#include "table/turn/table_input.h"
#include "table/turn/turn_clock.h"

class Playing;
enum class Offer;

class HumanTurn {
public:
    explicit HumanTurn(Playing &table);

    HandChoice choice;
    int tile_selected = -1; // place in the hand
    bool isTimesUp = false; // the selected tile is thrown whatever the player does
    bool fingerDrawingChecked = false; // the turn's waits may be seen

    void newHand();
    void turnBegins(); // the player may discard
    void tileThrown();

    bool hasAnswered() const { return answered_; }
    bool frame(); // false: the lesson has something to say and ends the table's frame
    void watchPress(); // in every frame, also while the hand is locked
    void showOffers();
    void followClock(float passed);
    void stopClock();

    // --- By program.
    void select(int place);
    void selectLastOpenTile();
    int checkhandtileislock(int index) const; // from here down, the first tile that may be thrown
    void discardTile(int index);
    void actionButtonClick(Offer button);
    void ChiPanel_ChiObjectButton_OnClick(int way);

    // --- Keys.
    void takeKeys(KeyCode key);

private:
    bool mayPick() const;
    bool isAsked() const;
    void playReached();
    void selectByTouch(const TableInput::Press &press);
    void selectByKey();
    void moveSelection(bool right);
    void keysOnIcons(KeyCode key);
    void keysOnButtons(KeyCode key);
    void keysInHand(KeyCode key);
    void focusOnIcons();
    void leaveIcons();
    void focusOnButtons();
    void askForHelp();
    void checkHighlight(const Vec2 *pointer);
    void unselect();
    void liftForKeys();
    void endKeysChoice();
    void openRuns();
    bool commit();
    bool commitWay();
    bool refuse();
    void afterChoice();
    void endAdvice();

    void clickPass();
    void clickChi();
    void clickPon();
    void clickKan();
    void clickWin();
    void clickReach();
    void playerTimesUp();

    Playing &table_;
    Client &client_;
    TurnClock clock_;
    int checkValue = -1; // the tile whose other copies are marked
    bool keySelect = false; // the selection moved by keys and has not been shown yet
    bool wayPicked_ = false; // on the panel
    bool byPress_ = false; // what is selected was touched
    bool keysLed_ = false;
    bool answered_ = false; // the engine has not taken the answer yet
    bool focusGiven_ = false; // to the buttons of this offer
    float keyLeftRightHold = 0;
};
