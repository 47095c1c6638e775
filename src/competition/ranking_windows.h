// The windows that show rankings: UI_Rank_V_By_Varn in the menu with a tab for each kind of ranking, UI_Fan_Recent_Top for the newest
// hands and for the players who had the best hand most often, UI_Rank for the season, and ReplayRanking at the table after a replay.
#pragma once

#include "competition/list_window.h"
#include "competition/ranking_list.h"
#include "engine/widgets/popup_list.h"
#include "frontend/ranking_hub.h"
#include "frontend/variant_popup.h"

// The base class of windows that have tabs above a ranking list, and a popup list in which the player selects the rule variant.
class RankingTabs : public ListWindow<RankingHub> {
public:
    Ref<RankingList> List;
    Ref<Label> Rank_Title;
    Ref<PopupList> Ranking_MJTypePopUpList;
    MJ_TYPE mj_type = MJ_TYPE::Korvane;
    int buttonclick = 0; // the index of the open tab

    void Init() override; // derived classes fill `tabs` first
    Task Show() override;

protected:
    UI_ListPanel &currentList() const override { return *List; }
    struct Tab {
        Ref<Button> button = {};
        std::function<Ranking(MJ_TYPE variant)> ranking;
        std::function<void()> onOpen = nullptr;
        bool hasVariants = true; // false: all rule variants share one ranking
    };
    std::vector<Tab> tabs;
    virtual void openTab(int index);
    virtual std::vector<Ref<Button>> extraButtons() const { return {}; } // below the tabs
    virtual std::vector<MJ_TYPE> variants() const { return VariantPopup::offered(); }

private:
    void onPopUpListValueChange();
};

class UI_Rank_V_By_Varn : public RankingTabs {
public:
    Ref<Button> Button_Rank_Tour, Button_Normal_Lv_Mjtype, Button_Rank_Fan_Daily, Button_Rank_Fan_Weekly, Button_Rank_Fan_Monthly, Button_Rank_Lv_Highest,
        Button_Rank_PatternKing, Button_Rank_PatternKing_Top, Button_Rank_SpecialEvent, Button_Rank_GroupSpecialEvent, Button_Rank_Fan_Recent_Top;

    void Init() override;
    Task Show() override;
    void Set_income_click(int value) override { income_click = value; }
    void openTab(int index) override; // can also open the tabs whose buttons are hidden

protected:
    std::vector<Ref<Button>> extraButtons() const override { return {Button_Rank_Fan_Recent_Top}; }

private:
    void Button_Rank_Fan_Top_Recent_onClick();
    int income_click = 6; // see RankingHub; 6 opens the first tab
};

// Two tabs for each period: the players who had the best hand of a period most often, and the newest hands.
class UI_Fan_Recent_Top : public RankingTabs {
public:
    Ref<Button> Button_Daily_Top, Button_Daily_Recent, Button_Weekly_Top, Button_Weekly_Recent, Button_Monthly_Top, Button_Monthly_Recent;

    void Init() override;
    void Set_income_click(int value) override { buttonclick = value; }

private:
    void backToHub();
};

// The season's ranking for the rule variant that the player has selected in the menu.
class UI_Rank : public ListWindow<UI_Control> {
public:
    Ref<RankingList> List;
    Ref<Label> Rank_Title;

    void Init() override;
    Task Show() override;

protected:
    UI_ListPanel &currentList() const override { return *List; }
};

// Opens at the table after the replay of a ranked hand, so that the player can select the next one.
class ReplayRanking : public RankingTabs {
public:
    int kind = 1; // a ReplayType; the scene file sets it

    void Init() override;
    Task Show() override;
    void Set_income_click(int) override {}

protected:
    std::vector<MJ_TYPE> variants() const override;
};
