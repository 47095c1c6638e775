// UI_BUGReport_Panel: the report of a problem, at the table: what the player writes goes to the server with the hand as it
// was when the button was pressed.
#pragma once

#include "engine/widgets/text_input.h"
#include "table/scene_parts.h"

class UI_BUGReport_Panel : public TableReportWindow {
public:
    static constexpr std::size_t NameLengthLimit = 140;
    Ref<Button> Button_Cancel, Button_InputCode;
    Ref<TextInput> BUGReportLabelField;

    void bug_data(const std::string &record, int ply_lv, MJ_TYPE mjtype) override;
    static bool NameChecking(const std::string &statement);

    void onCreate() override;

private:
    void onChange();
    void Button_InputCode_OnClick();
    void BUGReport_CallBack(bool success);

    std::string record_;
    int lv = 1;
    MJ_TYPE mj_type = MJ_TYPE::Korvane;
};
