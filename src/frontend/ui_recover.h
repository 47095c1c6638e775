// The login scene's windows in which an account of another device is named: by its id and password, or by a transfer code.
// None of what is typed here reaches a log.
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
    static constexpr std::size_t NameLengthLimit = 16, kLongestCode = 8;
    Ref<Button> Button_Cancel, Button_InputCode;
    Ref<TextInput> SerialCodeLabelField;

    void Init() override;
    void Button_InputCode_OnClick();
};
