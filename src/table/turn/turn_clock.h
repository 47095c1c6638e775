// TurnClock: the time that match play gives for one question: two seconds that are always there, then at most eight out of
// the bank that each hand fills anew.
#pragma once

#include "rules/player.h"

class TurnClock {
public:
    void start(Player &human);
    void stop() { running_ = false; }
    bool isRunning() const { return running_; }
    bool tick(Player &human, float passed); // true: the time is up

    // Of ten seconds, what is left of the free ones and of the bank's.
    float freePart(const Player &human) const;
    float bankPart(const Player &human) const;

private:
    float most() const;
    bool running_ = false;
    float bankBefore_ = 0;
};
