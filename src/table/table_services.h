// What the table asks of the rooms around it that may not be there: advertisements, analytics, the windows after a match.
// Without them a game goes on as if each had answered at once.
#pragma once

#include <functional>
#include <string_view>

class TableServices {
public:
    virtual ~TableServices() = default;

    virtual void logEvent(std::string_view name) { (void)name; }
    // Whether an advertisement is due after this hand of the match, and its showing. `then` runs in every case.
    virtual bool AdCheck_OnGameRoundComplete(int numRound) { (void)numRound; return false; }
    virtual void ShowNewInterstitialAd(std::function<void()> then) { then(); }
    // False: the replay offer is free.
    virtual bool hasRewardedAds() const { return false; }
    virtual void ShowRewardedAd(std::function<void()> reward, std::function<void()> fail) { (void)fail; reward(); }
    // The windows after a match; false: the table shows the placings itself.
    virtual bool GameFinish() { return false; }

    static TableServices &current();
    static TableServices *setCurrent(TableServices *services); // returns the one before
};
