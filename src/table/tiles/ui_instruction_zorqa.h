// UI_Instruction_Zorqa: the window with the pattern suggestions: the patterns that the player's hand could still become. The table
// opens it and closes it when the back button is clicked.
#pragma once

#include "table/tiles/ui_instruction_panel.h"

#include <functional>

class UI_Instruction_Zorqa;

class UI_InstructionPanel_Zorqa : public UI_InstructionPanel {
public:
    Ref<UI_Instruction_Zorqa> UI_Instruction; // the window that holds it
    Ref<Button> RuleButton, PetternButton;    // the tabs; the scene may lack them
    bool customList = false;                  // shows the list of setList instead of all patterns

    void Init() override;
    Task Show() override;
    void setList(const std::vector<Pattern> &inputList, MJ_TYPE mj_type);
    void RuleButton_onClick();
    void PatternButton_onClick();

private:
    void openTab(const Ref<Button> &selected);
    void BackButton_onClick();

    MJ_TYPE variant_ = MJ_TYPE::Korvane;
};

class UI_Instruction_Zorqa : public UI_Control {
public:
    Ref<UI_InstructionPanel_Zorqa> UI_InstructionPanel;
    std::function<void()> closed; // called when the back button is clicked

    void Init() override;
    Task Show() override;
    Task Hide() override;
    void setList(const std::vector<Pattern> &inputList, MJ_TYPE mj_type) { UI_InstructionPanel->setList(inputList, mj_type); }
    void Scroll(float distance); // as a fraction of the whole list
    int Count() const { return UI_InstructionPanel->Count(); }
    void BackButton_onClick();
};
