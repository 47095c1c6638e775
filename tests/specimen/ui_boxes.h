// UI_Boxes: a window with a button for every kind of box, which shows the player's last answer. One of the buttons opens
// UI_NameInput, which slides in over this window and asks for a name.
#pragma once

#include "engine/widgets/label.h"
#include "engine/widgets/text_input.h"
#include "foundation/ui/ui_control.h"

class UI_NameInput : public UI_Control {
public:
    Ref<TextInput> Name;
    Ref<Button> Confirm, Cancel;

    void Init() override;
    Task Show() override;
};

class UI_Boxes : public UI_Control {
public:
    enum class Box { OK,
                     OKCancel,
                     YesNo,
                     Retry,
                     Timed,
                     Big,
                     Quit,
                     Loading,
                     Tutorial,
                     Input };

    std::vector<Ref<Button>> Choice; // one for each Box, in the same order
    Ref<Label> Answer;
    Ref<UI_NameInput> NameInput;

    void Init() override;
    Task Show() override;

private:
    void open(Box box);
    Task showLoadingBox();
    void showAnswer(const std::string &answer);
    void confirmName();
    void closeNameInput();
};
