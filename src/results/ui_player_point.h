// The score windows after a season's or a tournament's match: the match's score joins the player's last ones, before the
// server hears of it, and the window shows them. Its button leads on to the upload.
#pragma once

#include "results/score_sheet.h"

class UI_PlayerPoint : public ScoreSheet {
public:
    Ref<Button> button;
    int maxtourmentcount = -1; // games that a tournament has for each player; -1: any number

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
