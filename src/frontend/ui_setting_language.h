// UI_SettingLanguage: Chinese or English, after a confirmation. The login scene begins with it on a new device, the menu's
// settings open it later.
#pragma once

#include "foundation/core/language.h"
#include "foundation/ui/ui_control.h"

class UI_SettingLanguage : public UI_Control {
public:
    Ref<Button> LanguageSetting_CN_Button, LanguageSetting_EN_Button;

    void Init() override;
    Task Show() override;
    void LanguageSetting_CN_Button_onClick() { ask(LanguageEnum::TW); }
    void LanguageSetting_EN_Button_onClick() { ask(LanguageEnum::EN); }
    void BackButton_onClick();
    void AfterSelectLang(LanguageEnum language);
    void ConnectToServer_PushSettingCallBack(bool success);

private:
    void Refesh();
    void ask(LanguageEnum language);
    void AfterPushingSetting();
};
