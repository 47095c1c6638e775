// UI_BUGReport_Panel: the window at the table in which a player reports a problem. The server gets the text and the record of
// the round up to the moment when the player opened the window.
#pragma once

#include "engine/widgets/text_input.h"
#include "table/table_windows.h"

class UI_BUGReport_Panel : public TableReportWindow {
public:
    static constexpr std::size_t NameLengthLimit = 140;
    Ref<Button> Button_Cancel, Button_InputCode;
    Ref<TextInput> BUGReportLabelField;

    void bug_data(const std::string &record, int ply_lv, MJ_TYPE mjtype) override;
    static bool NameChecking(const std::string &statement); // returns whether the text can be sent

    void onCreate() override;

private:
    void onChange();
    void Button_InputCode_OnClick();
    void BUGReport_CallBack(bool success);

    std::string record_;
    int lv = 1;
    MJ_TYPE mj_type = MJ_TYPE::Korvane;
};
