// The pattern hint's panel: what the player's hand can aim at, as a list of patterns with example hands. The table opens
// it with the hand's patterns and is told when it is to close.
#pragma once

#include "table/tiles/ui_instruction_panel.h"

#include <functional>

class UI_Instruction_Zorqa;

class UI_InstructionPanel_Zorqa : public UI_InstructionPanel {
public:
    Ref<UI_Instruction_Zorqa> UI_Instruction; // the window that holds it
    Ref<Button> RuleButton, PetternButton;    // a layout may leave them out
    bool customList = false;

    void Init() override;
    Task Show() override;
    void setList(const std::vector<Pattern> &inputList, MJ_TYPE mj_type);
    void RuleButton_onClick();
    void PatternButton_onClick();

private:
    void openTab(const Ref<Button> &opened);
    void BackButton_onClick();

    MJ_TYPE variant_ = MJ_TYPE::Korvane;
};

class UI_Instruction_Zorqa : public UI_Control {
public:
    Ref<UI_InstructionPanel_Zorqa> UI_InstructionPanel;
    std::function<void()> closed; // the back button was pressed

    void Init() override;
    Task Show() override;
    Task Hide() override;
    void setList(const std::vector<Pattern> &inputList, MJ_TYPE mj_type) { UI_InstructionPanel->setList(inputList, mj_type); }
    void Scroll(float x);
    int Count() const { return UI_InstructionPanel->Count(); }
    void BackButton_onClick();
};
