// Matches that are played for the server's books: each is announced, played by computer seats and uploaded as the game does
// it, with the biggest hand for the rankings.
#pragma once

#include "table/engine/simulated_match.h"
#include "tools/call/guest.h"

struct MatchWish {
    MJ_TYPE variant = MJ_TYPE::Korvane;
    SingleGameModeType mode = SingleGameModeType::Free;
    int event = -1;   // of a tournament
    std::string code; // that lets a player into an event
    int seed = 0;
};

class Matches {
public:
    Matches(Guest &guest, const MatchWish &wish) : guest_(guest), wish_(wish) {}
    // Who may not or cannot pay for such a match yet plays free ones first.
    void play();

private:
    void enterEvent();
    APIError announce(SingleGameModeType mode);
    void playAnnounced(SingleGameModeType mode);
    void offerHand(const SimulatedMatch::Hand &hand);

    Guest &guest_;
    MatchWish wish_;
    bool isEntered_ = false;
};
