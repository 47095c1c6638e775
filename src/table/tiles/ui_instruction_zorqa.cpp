#include "table/tiles/ui_instruction_zorqa.h"

#include "engine/widgets/scroll_view.h"
#include "foundation/ui/tab.h"

#include <algorithm>

SCENE_OPTIONAL(UI_InstructionPanel_Zorqa, RuleButton, PetternButton)
SCENE_FIELDS(UI_Instruction_Zorqa, UI_InstructionPanel)

// Connects those of the buttons that the scene has.
void UI_InstructionPanel_Zorqa::Init() {
    customList = false; // shows all patterns, until setList() chooses some of them
    const auto setCallback = [this](const Ref<Button> &button, void (UI_InstructionPanel_Zorqa::*click)()) {
        if (button)
            button->clicked = Callback(this, click);
    };
    setCallback(RuleButton, &UI_InstructionPanel_Zorqa::RuleButton_onClick);
    setCallback(PetternButton, &UI_InstructionPanel_Zorqa::PatternButton_onClick);
    setCallback(BackButton, &UI_InstructionPanel_Zorqa::BackButton_onClick);
    UI_InstructionPanel::Init();
}

Task UI_InstructionPanel_Zorqa::Show() {
    if (customList)
        Refresh();
    else
        PatternButton_onClick();
    co_await nextFrame();
}

// Shows the patterns that are suggested to the player instead of all patterns.
void UI_InstructionPanel_Zorqa::setList(const std::vector<Pattern> &inputList, MJ_TYPE mj_type) {
    customList = true;
    variant_ = mj_type;
    InstructionData_Zorqa::setList(inputList, mj_type);
    PatternButton_onClick();
}

void UI_InstructionPanel_Zorqa::openTab(const Ref<Button> &selected) {
    for (const Ref<Button> &tab : {PetternButton, RuleButton})
        if (tab)
            showTab(*tab, tab == selected);
}

// Always shows the rules of the general help, because the lists of setList contain only patterns.
void UI_InstructionPanel_Zorqa::RuleButton_onClick() {
    openTab(RuleButton);
    showList(InstructionData::InstructionDataList_Rule);
}

void UI_InstructionPanel_Zorqa::PatternButton_onClick() {
    openTab(PetternButton);
    showList(customList ? InstructionData_Zorqa::listsOf(variant_) : InstructionData::InstructionDataList_Korvane);
}

void UI_InstructionPanel_Zorqa::BackButton_onClick() {
    if (UI_Instruction)
        UI_Instruction->BackButton_onClick();
}

void UI_Instruction_Zorqa::Init() {
    BackButton->clicked = Callback(this, &UI_Instruction_Zorqa::BackButton_onClick);
    SetUpButtonLink(FocusRows({{&BackButton->object()}}));
    UI_InstructionPanel->UI_Instruction = this;
    UI_InstructionPanel->Init();
    UI_Control::Init();
}

Task UI_Instruction_Zorqa::Show() {
    UI_InstructionPanel->Open();
    co_await UI_Control::Show();
}

Task UI_Instruction_Zorqa::Hide() {
    UI_InstructionPanel->Close();
    co_await UI_Control::Hide();
}

void UI_Instruction_Zorqa::Scroll(float distance) {
    ScrollView &list = *UI_InstructionPanel->InfiniteScrollView->component<ScrollView>();
    if (Count() >= 4)
        list.setDragAmount({0, std::clamp(list.dragAmount().y + distance, 0.0f, 1.0f)});
}

void UI_Instruction_Zorqa::BackButton_onClick() {
    if (closed)
        closed();
}
