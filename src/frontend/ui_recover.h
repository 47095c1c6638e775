// The login scene's windows for using an account of another device: UI_Recover asks for its ID and password,
// UI_TransferCode_Input for a transfer code. The texts that the player types are secret and must not be logged.
#pragma once

#include "engine/widgets/text_input.h"
#include "foundation/ui/ui_control.h"

class UI_Recover : public UI_Control {
public:
    Ref<Button> Button_Cancel, Button_Recover;
    Ref<TextInput> PlayerIDInputField, PlayerPasswordInputField;

    void Init() override;
    void Button_Recover_onClick();
    void CallBack(bool success);
};

class UI_TransferCode_Input : public UI_Control {
public:
    static constexpr std::size_t NameLengthLimit = 16;
    Ref<Button> Button_Cancel, Button_InputCode;
    Ref<TextInput> SerialCodeLabelField;

    void Init() override;
    void Button_InputCode_OnClick();
};
