// The windows of the login scene in which a button is all that is pressed: the entry, and the ways to sign up.
#pragma once

#include "foundation/ui/ui_control.h"

class UI_Login : public UI_Control {
public:
    Ref<Button> Login_Button, Single_Quick_Game_Button, Recover_Button;

    void Init() override;
    void Login_Button_Before_OnClick();
    void Single_quick_game_Button_onClick();
    void Recover_Button_onClick();
    void checkInternetConnectionReply(bool success);
};

class UI_CreatAccount : public UI_Control {
public:
    Ref<Button> Guess_Login_Button, FaceBook_Login_Button, Apple_SignInButton;
    // Of the last social login here: the account that is created next is bound to it.
    std::string sdkac;
    int sdktype = -1;

    void Init() override;
    Task Show() override;
    void Guess_Login_Button_onClick();
    void Facebook_Login_Button_onClick();
    void LoginWithSDKCallBack(bool success);

private:
    static void chooseName();
    void signInSocially();
};
