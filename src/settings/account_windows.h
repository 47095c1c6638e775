// Windows of the menu for the account: link it to a social network, set a password, and redeem gift codes.
#pragma once

#include "engine/widgets/text_input.h"
#include "foundation/ui/ui_control.h"

// Links the game account to the player's account at a social network.
class UI_BindAccount : public UI_Control {
public:
    Ref<Button> FacebookButton, AppleSignInButton;
    void Init() override;
};

// Switches to the game account that is linked to the player's account at a social network.
class UI_RecoverAccount : public UI_Control {
public:
    Ref<Button> FacebookButton, AppleSignInButton;
    void Init() override;
    Task Show() override;
};

// Sets a password with which the player can sign in on another device. This device continues to use the generated password.
class UI_SetPassword : public UI_Control {
public:
    static constexpr std::size_t kLength = 8;
    Ref<Button> Button_Cancel, Button_Create;
    Ref<TextInput> PasswordInputField, ConfirmInputField;

    void Init() override;
    static bool Checking(const std::string &str); // returns whether it consists of kLength letters and digits

private:
    void Button_Submit_onClick();
    void ConnectToServer_SetPasswordCallBack(bool success);
};

// Reads the parts of a gift code: two characters for the issuer, two digits for the batch, one for the type, and eleven more
// characters.
struct SerialCode {
    static std::string serialcode_Company_name(const std::string &scode);
    static int serialcode_eventexchange(const std::string &scode); // returns the batch, or -1 if it is invalid
    static int serialcode_SerialType_Check(const std::string &scode); // returns the type, 1 to 3, or -1 if it is invalid
};

// Redeems a gift code. The reward arrives as a mail.
class UI_SerialCode_Input : public UI_Control, public SerialCode {
public:
    static constexpr std::size_t NameLengthLimit = 16;
    Ref<Button> Button_Cancel, Button_InputCode;
    Ref<TextInput> SerialCodeLabelField;

    void Init() override;

    static bool NameChecking(const std::string &s_code); // checks the length and the characters of a gift code

private:
    void onChange();
    void Button_InputCode_OnClick();
    void ConnectToServer_SerialCodeInputCallBack(bool success);
};
