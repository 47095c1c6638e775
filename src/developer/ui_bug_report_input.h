// UI_BUGReport_Input: fetches the problem that a player has reported from the table, by the number that the server gave it,
// and plays its hand again. The server must have been started for developers.
#pragma once

#include "developer/developer_window.h"
#include "engine/widgets/text_input.h"
#include "settings/account_windows.h"

class UI_BUGReport_Input : public DeveloperWindow, public SerialCode {
public:
    static constexpr std::size_t NameLengthLimit = 16;
    Ref<TextInput> BUGReportLabelField;
    Ref<Button> Button_Cancel, Button_InputCode;

    static int EnglishCounting(const std::string &text); // letters and digits

    void onCreate() override;

private:
    void onChange();
    void Button_InputCode_OnClick();
    void GetBugReport_CallBack(bool success);
};
