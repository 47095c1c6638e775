// The menu's windows around the account: its ties to a social network, a password of one's own, and gift codes.
#pragma once

#include "engine/widgets/text_input.h"
#include "foundation/ui/ui_control.h"

// Ties the account to the player's account at a social network.
class UI_BindAccount : public UI_Control {
public:
    Ref<Button> FacebookButton, AppleSignInButton;
    void Init() override;
};

// Takes the account that is tied to the player's account there, in place of the present one.
class UI_RecoverAccount : public UI_Control {
public:
    Ref<Button> FacebookButton, AppleSignInButton;
    void Init() override;
    Task Show() override;
};

// A password that the player chooses, to take the account to another device. This device keeps its own.
class UI_SetPassword : public UI_Control {
public:
    static constexpr std::size_t kLength = 8;
    Ref<Button> Button_Cancel, Button_Create;
    Ref<TextInput> PasswordInputField, ConfirmInputField;

    void Init() override;
    Task Show() override;                         // empty
    static bool Checking(const std::string &str); // letters and digits, exactly so many

private:
    void Button_Submit_onClick();
    void ConnectToServer_SetPasswordCallBack(bool success);
};

// A gift code: two characters of the issuer, two digits of the batch, the kind, and eleven more.
struct SerialCode {
    static std::string serialcode_Company_name(const std::string &scode);
    static int serialcode_eventexchange(const std::string &scode); // the batch; -1: none
    static int serialcode_SerialType_Check(const std::string &scode); // 1 to 3; -1: none
};

// Takes a gift code. What it gives comes by mail.
class UI_SerialCode_Input : public UI_Control, public SerialCode {
public:
    static constexpr std::size_t NameLengthLimit = 16;
    Ref<Button> Button_Cancel, Button_InputCode;
    Ref<TextInput> SerialCodeLabelField;

    void Init() override;

    static bool NameChecking(const std::string &s_code); // its length and characters

private:
    void onChange();
    void Button_InputCode_OnClick();
    void ConnectToServer_SerialCodeInputCallBack(bool success);
};
