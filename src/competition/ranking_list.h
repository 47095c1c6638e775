// RankingList: the list that shows any ranking, with the player's own row below it. What is known stands there at once; what
// is missing is asked for, and an answer for a ranking that is no longer shown changes nothing here.
#pragma once

#include "competition/ranking.h"
#include "engine/widgets/label.h"
#include "engine/widgets/sprite.h"
#include "foundation/ui/ui_list_panel.h"

#include <set>

// At each full hour the server renews its lists. Whoever asks for one waits until that is done, with the loading box up.
Task serverLists();

class RankingRow : public ListRow {
public:
    Ref<Sprite> Medal, LongMedal, Watch;
    Ref<Label> Place, LongPlace, Text, Detail, Figure;

    void onCreate() override;
    void Refresh() override;
    void show(const RankRow &row);
    bool opens() const { return open_ != nullptr; } // something, when it is pressed

private:
    void press();
    std::function<void()> open_;
};

class RankingList : public UI_ListPanel {
public:
    Ref<RankingRow> OwnRow;
    Ref<SceneObject> EmptyMessage, Hint; // the hint stands in the own row's place, below hands

    void show(Ranking ranking);
    // The focus goes from the rows above the list into it, and on to the own row.
    void linkBelow(std::vector<FocusRows::Row> above);

    void Init() override;
    Task Show() override;

private:
    Task fetch(int shown, std::vector<ServerCall> missing);
    void draw();
    void link();

    Ranking ranking_;
    std::vector<FocusRows::Row> above_;
    std::set<std::string> asked_;
    int shown_ = 0; // goes up with every ranking that is shown
};
