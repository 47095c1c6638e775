// The windows that show rankings: the hub with its tabs, the hands that won a day, a week or a month, the season's list, and
// the lists over the table where hands are watched.
#pragma once

#include "competition/list_window.h"
#include "competition/ranking_list.h"
#include "engine/widgets/popup_list.h"
#include "frontend/ranking_hub.h"
#include "frontend/variant_popup.h"

// What they share: tabs above one list, and the rule variant.
class RankingTabs : public ListWindow<RankingHub> {
public:
    Ref<RankingList> List;
    Ref<Label> Rank_Title;
    Ref<PopupList> Ranking_MJTypePopUpList;
    MJ_TYPE mj_type = MJ_TYPE::Korvane;
    int buttonclick = 0;

    void Init() override;
    Task Show() override;

protected:
    UI_ListPanel &inFront() const override { return *List; }
    struct Tab {
        Ref<Button> button;
        std::function<Ranking(MJ_TYPE variant)> ranking;
        bool byVariant = true;
        std::function<void()> noted = nullptr;
    };
    std::vector<Tab> tabs;
    virtual void openTab(int tab);
    virtual std::vector<Ref<Button>> further() const { return {}; }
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
    void opened(int tab) { openTab(tab); } // the tabs that no button leads to, too

protected:
    void openTab(int tab) override;
    std::vector<Ref<Button>> further() const override { return {Button_Rank_Fan_Recent_Top}; }

private:
    void Button_Rank_Fan_Top_Recent_onClick();
    int income_click = 6;
};

// Who had the best hand of each day, week or month, and how often.
class UI_Fan_Recent_Top : public RankingTabs {
public:
    Ref<Button> Button_Daily_Top, Button_Daily_Recent, Button_Weekly_Top, Button_Weekly_Recent, Button_Monthly_Top, Button_Monthly_Recent;

    void Init() override;
    void Set_income_click(int value) override { buttonclick = value; }

private:
    void backToHub();
};

// The season of the variant about to be played.
class UI_Rank : public ListWindow<UI_Control> {
public:
    Ref<RankingList> List;
    Ref<Label> Rank_Title;

    void Init() override;
    Task Show() override;

protected:
    UI_ListPanel &inFront() const override { return *List; }
};

// Over the table where a hand out of a ranking was shown: the next one is chosen here.
class ReplayRanking : public RankingTabs {
public:
    int kind = 1; // a ReplayType

    void Init() override;
    Task Show() override;
    void Set_income_click(int) override {}

protected:
    std::vector<MJ_TYPE> variants() const override;
};
