// UI_BUGReport_Input: shows the replay that belongs to a player's report of a problem at the table. The developer enters the report's number.
// The game server must have been started for developers.
#pragma once

#include "developer/developer_window.h"
#include "engine/widgets/text_input.h"
#include "settings/account_windows.h"

class UI_BUGReport_Input : public DeveloperWindow, public SerialCode {
public:
    static constexpr std::size_t NameLengthLimit = 16;
    Ref<TextInput> BUGReportLabelField;
    Ref<Button> Button_Cancel, Button_InputCode;

    static int EnglishCounting(const std::string &text); // counts letters and digits

    void onCreate() override;

private:
    void onChange();
    void Button_InputCode_OnClick();
    void GetBugReport_CallBack(bool success);
};
