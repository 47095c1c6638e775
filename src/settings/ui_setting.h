// UI_Setting: the settings page of the menu. A row of large buttons leads to the windows for the language, the game options, the
// look of the table, the account, the tutorials and gift codes. One of them shows the transfer code, with which the player can
// continue with the same account on another device.
#pragma once

#include "connection/connection_manager.h"
#include "foundation/ui/ui_drag_panel.h"

class UI_Setting : public UI_DragPanel {
public:
    Ref<Button> Button_LanguageSetting, Button_MJSetting, Button_SkinSetting, Button_BackSkinSetting, Button_MJTableBackgroundSetting, Button_FingerSetting,
        Button_Tutorial, Button_BindAccount, Button_RecoverAccount, Button_GuestCodeInput, Button_UITutorial, Button_TransferCode, Button_Password;
    Ref<Sprite> FaceSample, BackSample, ClothSample; // the tiles and the cloth that the player has chosen
    float startposition_x = -400; // of the first button

    void Init() override;
    Task Show() override;

private:
    void Button_TransferCode_OnClick();
    void GetNewCode();
    void requestCode(ServerCall (*call)(ConnectionCalls::CodeCallback), bool isNewCode);
    void TransferCodeReply(std::optional<std::string> code, std::optional<std::string> expireTime);
    void GetTransferCodeCallBack(bool isNewCode, bool success);
    void ShowTransferCode() const;

    std::string transferCode_, expireTime_; // received by the current request
};
