// UI_Boxes: a button for every box of the game, and the player's last answer. UI_NameInput slides in over it and asks for
// a name.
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
    enum class Box { OK, OKCancel, YesNo, Retry, Timed, Big, Quit, Loading, Tutorial, Input };

    std::vector<Ref<Button>> Choice; // in the order of the boxes
    Ref<Label> Answer;
    Ref<UI_NameInput> NameInput;

    void Init() override;
    Task Show() override;

private:
    void open(Box box);
    Task wait();
    void answered(const std::string &answer);
    void nameGiven();
    void closeInput();
};
