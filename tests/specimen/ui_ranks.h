// UI_Ranks: a long list of invented players, which scrolls by dragging, with the mouse wheel, the scroll bar or keys.
#pragma once

#include "engine/widgets/label.h"
#include "foundation/ui/ui_list_panel.h"

struct RankedPlayer {
    int place, points;
    std::string name;
};

class UI_Ranks : public UI_ListPanel {
public:
    static constexpr int kPlayerCount = 1000;

    Task Show() override;
    void onItemClick(UIDisplayItem *icon, std::any data) override;
};

class RankRow : public ListRow {
public:
    Ref<Sprite> Medal;
    Ref<Label> Place, Text, Figure;

    void Refresh() override;
};
