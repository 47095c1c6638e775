// UI_SettingLanguage: Chinese or English, and a third button for whoever speaks another language: the present one, or the
// device's. A change is confirmed first. The login scene begins with it on a new device, the menu's settings open it later.
#pragma once

#include "engine/widgets/label.h"
#include "foundation/core/language.h"
#include "foundation/ui/ui_control.h"

#include <optional>

class UI_SettingLanguage : public UI_Control {
public:
    Ref<Button> LanguageSetting_CN_Button, LanguageSetting_EN_Button, LanguageSetting_Own_Button;
    Ref<Label> ownLanguage;

    void Init() override;
    Task Show() override;
    void InitMouse(SceneObject *cursor) override; // onto the present language
    void LanguageSetting_CN_Button_onClick() { choose(LanguageEnum::TW); }
    void LanguageSetting_EN_Button_onClick() { choose(LanguageEnum::EN); }
    void LanguageSetting_Own_Button_onClick() { choose(third_.value_or(LanguageEnum::TW)); }
    void BackButton_onClick();
    void AfterSelectLang(LanguageEnum language);
    void ConnectToServer_PushSettingCallBack(bool success);

private:
    void Refesh();
    void choose(LanguageEnum language);
    const Ref<Button> &presentButton() const;
    void AfterPushingSetting();

    std::optional<LanguageEnum> third_; // behind the two
};
