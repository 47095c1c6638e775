// The named tournaments: the list of those that are open, the page of one with its way in, the entry code that some ask for,
// and their rankings, of players and of groups.
#pragma once

#include "competition/list_window.h"
#include "competition/ranking_list.h"
#include "engine/widgets/text_input.h"

// A tournament's name in the player's language, on one line.
std::string tournamentName(const db_nametourment_activeevent &event);
// Of the variant that it is played in; empty for one without.
std::string tournamentVariant(const db_nametourment_activeevent &event);

class UI_NamedTourment_Information_Panel : public UI_Control {
public:
    Ref<Button> EnterButton, RankButton, SelfScoreButton, URLSiteButton;
    Ref<Label> NamedEvent_TextInformation, title_label;

    void Init() override;
    void SetActiveEvent(std::shared_ptr<db_nametourment_activeevent> event); // also the game about to be played
    void ShowMessageBox(); // asks whether to play, while the tournament is open

private:
    void EnterButton_OnClick();
    void checkCode();
    void CheckState_CallBack(bool success);
    void checkCount();
    void CheckPlayerNameTourment_Count_limit_CallBack(bool success);
    void ConnectServer_PlayNameTourment_Single();
    void PlaySingleCallBack(bool success);
    void RankButton_OnClick();
    void SelfScoreButton_OnClick();
    bool isOpen() const;
    std::string information() const;

    struct Cost {
        int type = -1, count = 0; // 2 coins, 1 gold, -1 free
        const char *currency() const;
    };
    Cost cost() const;
    std::shared_ptr<db_nametourment_activeevent> active_event;
};

class UI_NameTourment_Input_Panel : public UI_Control {
public:
    static constexpr std::size_t NameLengthLimit = 12, kShortest = 4;
    Ref<TextInput> NamedTourment_InputField;
    Ref<Button> Button_Cancel, Button_Enter;

    void Init() override;
    Task Show() override;
    void SetEventID(int evt_id) { event_id = evt_id; }

private:
    void Button_InputCode_onClick();
    void SerialCodeSend_CallBack(bool success);
    int event_id = -1;
};

// The code with which invited players enter the special event.
class UI_SpecialEvent_CodeInput : public UI_Control {
public:
    static constexpr std::size_t NameLengthLimit = 12;
    Ref<TextInput> SpecialEvent_InputField;
    Ref<Button> Button_Cancel, Button_Enter;

    void Init() override;
    Task Show() override;

private:
    void ButtonEnter_OnClick();
    void SpecialEvent_CallBack(bool success);
};

// --- Lists of tournaments.

class TournamentList : public UI_ListPanel {
public:
    std::function<void(const std::shared_ptr<db_nametourment_activeevent> &)> chosen;
    Ref<SceneObject> EmptyMessage;
    void show(const std::function<bool(const db_nametourment_activeevent &)> &isListed, FocusRows::Row above);
    void onItemClick(UIDisplayItem *icon, std::any data) override;
};

class TournamentRow : public ListRow {
public:
    Ref<Label> Text, Detail, Figure;
    void Refresh() override;
};

class UI_Name_Tourment : public ListWindow<UI_Control> {
public:
    Ref<Button> UI_NameTourmentRank_Button, UI_NameTourmentGroupRank_Button, UI_NameTourment_Info_Button;
    Ref<TournamentList> ListitemPanel;

    void Init() override;
    Task Show() override;

private:
    UI_ListPanel &inFront() const override { return *ListitemPanel; }
    Task fetch();
    void Refresh();
};

// A tournament is chosen first, unless the page of one leads here; then its ranking stands in the list's place.
class UI_NameTourment_Rank : public ListWindow<UI_Control> {
public:
    Ref<Label> TourmentName;
    Ref<RankingList> listrank_panel;
    Ref<TournamentList> listevent_panel;
    bool groups = false;

    void Init() override;
    Task Show() override;
    std::shared_ptr<db_nametourment_activeevent> event; // to show at once

private:
    UI_ListPanel &inFront() const override;
    void open(const std::shared_ptr<db_nametourment_activeevent> &chosen);
};
