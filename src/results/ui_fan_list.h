// UI_FanList: the collection of patterns: all that a rule variant has, with how often the player has won with each. It
// opens over the statistics, whose variant it shows.
#pragma once

#include "data/records/fan_records.h"
#include "engine/widgets/label.h"
#include "foundation/ui/ui_list_panel.h"

class UI_FanList : public UI_ListPanel {
public:
    MJ_TYPE mjType = MJ_TYPE::Korvane;

    Task Show() override;
    void Refresh() override;

private:
    void ConnectionCallBack(); // also without an answer: from what is known
    void SelectTargetList();

    bool isKnown_ = false; // how often the player has won
};

class UI_FanListItem : public UIDisplayItem {
public:
    Ref<Label> Text, Figure; // the pattern, how often

    void Refresh() override;
};
