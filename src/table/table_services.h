// What the table asks of the rooms around it that may not be there: advertisements, analytics, the windows after a
// match. Without them a game goes on as if each had answered at once. Answers come on the main thread.
#pragma once

#include <functional>
#include <string>
#include <string_view>

class TableServices {
public:
    virtual ~TableServices() = default;

    virtual void logEvent(std::string_view name) { (void)name; }
    virtual void endTimedEvent(std::string_view name) { (void)name; }

    // Whether an advertisement is due after this hand of the match, and its showing. `then` runs in every case.
    virtual bool AdCheck_OnGameRoundComplete(int numRound) { (void)numRound; return false; }
    virtual void ShowNewInterstitialAd(std::function<void()> then) { then(); }
    // Advertisements that earn something; where there are none, it is free.
    virtual bool hasRewardedAds() const { return false; }
    // One of the two runs once the advertisement has ended. False: it was refused, and neither will.
    virtual bool ShowRewardedAd(std::function<void()> reward, std::function<void()> fail) { (void)reward; (void)fail; return false; }

    // The windows after a match; false: the table shows the placings itself.
    virtual bool GameFinish() { return false; }
    // A replay has ended: the list of replays opens over the table. False: there is none.
    virtual bool Open_UI_Record() { return false; }
    // Offers a file to the device's other programs.
    virtual void share(const std::string &path) { (void)path; }

    static TableServices &current();
    static TableServices *setCurrent(TableServices *services); // returns the one before
};
