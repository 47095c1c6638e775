// UI_PlayerPoint, UI_PlayerPoint_ZungJung: the windows with the player's latest scores after a season or tournament match. They enter
// the score of the match into the player's record before it is sent to the server. The button continues with sending it.
#pragma once

#include "results/score_sheet.h"

class UI_PlayerPoint : public ScoreSheet {
public:
    Ref<Button> button;
    int maxtourmentcount = -1; // the matches that each player can play in the tournament, -1 for any number

    void Init() override;
    Task Show() override;
    void setmaxtourcount(int maxcount) { maxtourmentcount = maxcount; }
    void ButtonOnClick();
};

class UI_PlayerPoint_ZungJung : public ScoreSheet_ZungJung {
public:
    Ref<Button> button;

    void Init() override;
    Task Show() override;
    void ButtonOnClick();
};
