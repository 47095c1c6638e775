// The login scene's windows that consist of buttons only: UI_Login is the first window, and UI_CreatAccount lets a new player
// play as a guest or with the account of a social network.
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
    // The account at a social network with which the player has signed in. The next account that is created is linked to it.
    std::string sdkac; // the ID
    int sdktype = -1;  // the network, -1 for none

    void Init() override;
    Task Show() override;
    void Guess_Login_Button_onClick();
    void Facebook_Login_Button_onClick();
    void LoginWithSDKCallBack(bool success);

private:
    static void chooseName();
    void signInToSocialNetwork();
};
