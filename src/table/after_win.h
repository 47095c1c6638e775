// AfterWin: what happens after the human has won a round. It remembers the hand for the rankings. After a big win it offers to save
// the round as a replay; the player may have to watch an advertisement for that. However the offer ends, the scores follow.
#pragma once

#include "engine/widgets/button.h"
#include "foundation/core/date_time.h"

class Playing;

class AfterWin : public Component {
public:
    int Reward_Video_One_Chance = 0;        // how often the offer can be repeated if the advertisement fails
    DateTime TimeBeforeDisplay{1993, 1, 1}; // when the player last accepted the offer
    TimeSpan GetAdmobShowedTimeSpan() const { return DateTimeWithZoneHK::Now() - TimeBeforeDisplay; }

    bool screenshoting = false;                                      // a picture of the win is being shared
    Ref<Button> WinningPanel_ShareButton, WinningPanel_ResultButton; // the scene may lack them

    void setUp(Playing &table);
    void hideButtons();            // the two above
    Task play(int total);          // total: the value of the hand in fan; ends when the offer has ended
    void finish();                 // ends the offer
    Task winningpanelaction();     // shares a picture of the win, then shows the scores
    Task Skip_Reward_Video();      // called when the advertisement could not be shown; repeats the offer
    Task ShowAdmob_Reward_Video(); // called when the player has watched the advertisement; saves the replay

private:
    void storeRankingCandidates(int total);
    void storeForHandRanking(int total);
    void storeForPatternKing();
    bool isExemptFromAds() const;
    bool isReplayFree() const;
    void offerReplay();
    void acceptOffer();
    void acceptSecondOffer();
    void declineOffer();
    void showAdAndSaveReplay();
    void warnIfFolderIsNearlyFull();
    void sharePicture();
    void requestScoring();

    Ref<Playing> table_;
    bool isFinished_ = false;
};
