// MatchUploader: fills a server with finished matches. It announces each match to the server, simulates it with computer players
// and uploads the result like the game, with the biggest hand for the rankings.
#pragma once

#include "table/engine/simulated_match.h"
#include "tools/call/account_client.h"

struct UploadOptions {
    MJ_TYPE variant = MJ_TYPE::Korvane;
    SingleGameModeType mode = SingleGameModeType::Free;
    int event = -1;   // the id of a tournament; that of a special event comes from the server
    std::string code; // the invitation code of a tournament or special event
    int seed = 0;     // of the first match
};

class MatchUploader {
public:
    MatchUploader(AccountClient &client, const UploadOptions &options) : client_(client), options_(options) {}
    // Plays and uploads one match. If the player's level or coins do not suffice for the mode, free matches are played first until
    // they do.
    void playMatch();

private:
    void enterEvent();
    APIError announceMatch(SingleGameModeType mode);
    void playAnnouncedMatch(SingleGameModeType mode);
    void submitHand(const SimulatedMatch::Hand &hand);

    AccountClient &client_;
    UploadOptions options_;
    bool hasEnteredEvent_ = false;
};
