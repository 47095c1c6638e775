// The windows of tournaments: the list of tournaments, the page of a tournament where the player enters it, the inputs for entry codes,
// and the rankings of players and groups.
#pragma once

#include "competition/list_window.h"
#include "competition/ranking_list.h"
#include "engine/widgets/text_input.h"

// Returns the tournament's name in the player's language, without line breaks.
std::string tournamentName(const db_nametourment_activeevent &event);
// Returns the name of the tournament's rule variant, or "" if players cannot select that variant in the menu.
std::string tournamentVariant(const db_nametourment_activeevent &event);

class UI_NamedTourment_Information_Panel : public UI_Control {
public:
    Ref<Button> EnterButton, RankButton, SelfScoreButton, URLSiteButton;
    Ref<Label> NamedEvent_TextInformation, title_label;
    Ref<Sprite> Picture;

    void Init() override;
    void SetActiveEvent(std::shared_ptr<db_nametourment_activeevent> event); // also prepares DataRoot for its match
    void ShowMessageBox();                                                   // asks whether to play, unless the tournament is over

private:
    void EnterButton_OnClick();
    void checkCode();
    void CheckState_CallBack(bool success);
    void checkMatchLimit();
    void CheckPlayerNameTourment_Count_limit_CallBack(bool success);
    void ConnectServer_PlayNameTourment_Single();
    void PlaySingleCallBack(bool success);
    void RankButton_OnClick();
    void SelfScoreButton_OnClick();
    bool isRunning() const;
    void showInformation();

    struct Fee {
        int type = -1, count = 0; // 2 coins, 1 gold, -1 free
        const char *currency() const;
    };
    Fee entryFee() const;
    std::shared_ptr<db_nametourment_activeevent> active_event;
};

class UI_NameTourment_Input_Panel : public UI_Control {
public:
    static constexpr std::size_t NameLengthLimit = 12, kMinLength = 4;
    Ref<TextInput> NamedTourment_InputField;
    Ref<Button> Button_Cancel, Button_Enter;
    Ref<Sprite> Subject; // a picture of the cup

    void Init() override;
    void SetEventID(int evt_id) { event_id = evt_id; }

private:
    void Button_InputCode_onClick();
    void SerialCodeSend_CallBack(bool success);
    int event_id = -1;
};

// The input for the code with which invited players enter the special event.
class UI_SpecialEvent_CodeInput : public UI_Control {
public:
    static constexpr std::size_t NameLengthLimit = 12;
    Ref<TextInput> SpecialEvent_InputField;
    Ref<Button> Button_Cancel, Button_Enter;

    void Init() override;

private:
    void ButtonEnter_OnClick();
    void SpecialEvent_CallBack(bool success);
};

// --- Lists of tournaments

class TournamentList : public UI_ListPanel {
public:
    std::function<void(const std::shared_ptr<db_nametourment_activeevent> &)> onSelect;
    Ref<SceneObject> EmptyMessage;
    void show(const std::function<bool(const db_nametourment_activeevent &)> &filter, FocusRows::Row rowAbove, std::vector<FocusRows::Row> rowsBelow = {});
    void onItemClick(UIDisplayItem *icon, std::any data) override;
};

class TournamentRow : public ListRow {
public:
    Ref<Label> Text, Detail, Figure, Caption;
    Ref<Sprite> Picture;
    void Refresh() override;
};

class UI_Name_Tourment : public ListWindow<UI_Control> {
public:
    Ref<Button> UI_NameTourmentRank_Button, UI_NameTourmentGroupRank_Button, UI_NameTourment_Info_Button;
    Ref<TournamentList> ListitemPanel;

    void Init() override;
    Task Show() override;

private:
    UI_ListPanel &currentList() const override { return *ListitemPanel; }
    Task fetch();
    void Refresh();
};

// Shows the ranking of a tournament. Unless it was opened from a tournament's page, the player first selects one from a list.
class UI_NameTourment_Rank : public ListWindow<UI_Control> {
public:
    Ref<Label> TourmentName;
    Ref<RankingList> listrank_panel;
    Ref<TournamentList> listevent_panel;
    bool groups = false; // whether to show the ranking of groups; the scene file sets it

    void Init() override;
    Task Show() override;
    std::shared_ptr<db_nametourment_activeevent> tournament; // whose ranking to show at once; may be null

private:
    UI_ListPanel &currentList() const override;
    void showRanking(const std::shared_ptr<db_nametourment_activeevent> &event);
};
