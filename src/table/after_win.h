// AfterWin: what follows the human's own win: notes for the leaderboards and, after a big one, the offer to keep the hand as
// a replay. Where there are advertisements, one pays for it. However the offer ends, the scoring of the hand begins.
#pragma once

#include "engine/widgets/button.h"
#include "foundation/core/date_time.h"

class Playing;

class AfterWin : public Component {
public:
    int Reward_Video_One_Chance = 0;         // how often the offer may be repeated after an advertisement that did not play
    DateTime TimeBeforeDisplay{1993, 1, 1}; // when an offer was accepted last
    TimeSpan GetAdmobShowedTimeSpan() const { return DateTimeWithZoneHK::Now() - TimeBeforeDisplay; }

    bool screenshoting = false; // a picture is waiting to be shared
    Ref<Button> WinningPanel_ShareButton, WinningPanel_ResultButton; // a scene need not have them

    void setUp(Playing &table);
    void hideButtons(); // the winning panel's own
    Task play(int total); // until the offer is answered
    void goOn();
    Task winningpanelaction();     // a picture of the win for other programs, then the scoring
    Task Skip_Reward_Video();      // the advertisement did not play
    Task ShowAdmob_Reward_Video(); // it did: the hand is saved

private:
    void keepCandidates(int total);
    bool isWaived() const;
    bool isFree() const;
    void offer();
    void accept();
    void acceptAgain();
    void decline();
    void pay();
    void saved();
    void sharePicture();
    void requestScoring();

    Ref<Playing> table_;
    bool answered_ = false;
};
