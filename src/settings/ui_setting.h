// UI_Setting: the way to everything that can be set, as a row of tiles: language, game options, looks, account, tutorials,
// gift codes, and the code with which the account moves to another device.
#pragma once

#include "connection/connection_manager.h"
#include "foundation/ui/ui_drag_panel.h"

class UI_Setting : public UI_DragPanel {
public:
    Ref<Button> Button_LanguageSetting, Button_MJSetting, Button_SkinSetting, Button_BackSkinSetting, Button_MJTableBackgroundSetting, Button_FingerSetting,
        Button_Tutorial, Button_BindAccount, Button_RecoverAccount, Button_GuestCodeInput, Button_UITutorial, Button_TransferCode, Button_Password;
    float startposition_x = -400;

    void Init() override;

private:
    void Button_TransferCode_OnClick();
    void GetNewCode();
    void askForCode(ServerCall (*call)(ConnectionCalls::CodeCallback), bool isNewCode);
    void TransferCodeReply(std::optional<std::string> code, std::optional<std::string> expireTime);
    void GetTransferCodeCallBack(bool isNewCode, bool success);
    void ShowTransferCode() const;

    std::string code_, expireTime_; // of the present request
};
