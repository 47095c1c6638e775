#include "table/tiles/ui_instruction_zorqa.h"

#include "engine/widgets/scroll_view.h"
#include "foundation/ui/ui_config.h"
#include "foundation/ui/user_setting.h"

#include <algorithm>

SCENE_CLASS(UI_InstructionListItem_Zorqa)
SCENE_OPTIONAL(UI_InstructionPanel_Zorqa, RuleButton, PetternButton, BackButton, DownButton)
SCENE_FIELDS(UI_Instruction_Zorqa, UI_InstructionPanel, BackButton)

namespace {

constexpr float kPageDown = 384;

LanguageEnum languageInUse() {
    UserSetting *settings = UserSetting::Share;
    return settings ? settings->setting()._language() : LanguageEnum::TW;
}

} // namespace

void UI_InstructionPanel_Zorqa::Init() {
    customList = false;
    const auto bind = [this](const Ref<Button> &button, void (UI_InstructionPanel_Zorqa::*click)()) {
        if (button)
            button->clicked = Callback(this, click);
    };
    bind(RuleButton, &UI_InstructionPanel_Zorqa::RuleButton_onClick);
    bind(PetternButton, &UI_InstructionPanel_Zorqa::PatternButton_onClick);
    bind(BackButton, &UI_InstructionPanel_Zorqa::BackButton_onClick);
    bind(DownButton, &UI_InstructionPanel_Zorqa::DownButton_onClick);
    UI_ListPanel::Init();
}

Task UI_InstructionPanel_Zorqa::Show() {
    if (customList)
        Refresh();
    else
        PatternButton_onClick();
    co_await nextFrame();
}

Task UI_InstructionPanel_Zorqa::Hide() {
    DataList.clear();
    co_await UI_ListPanel::Hide();
}

void UI_InstructionPanel_Zorqa::InputHandle(KeyCode key, SceneObject *cursor) {
    UI_ListPanel::InputHandle(key, cursor);
    OnListDisplayChange();
}

void UI_InstructionPanel_Zorqa::Refresh() {
    UI_ListPanel::Refresh();
    SetUpListLink(ToList(BackButton));
    OnListDisplayChange();
}

void UI_InstructionPanel_Zorqa::OnListDisplayChange() {
    if (DownButton)
        DownButton->object().setActive(UI_Config::IsTV && totalpage != 0 && totalpage != currentpage);
}

void UI_InstructionPanel_Zorqa::setList(const std::vector<Pattern> &inputList, MJ_TYPE mj_type) {
    customList = true;
    variant_ = mj_type;
    InstructionData_Zorqa::setList(inputList, mj_type);
    PatternButton_onClick();
}

// A hint is given no rules: those are the help's own.
void UI_InstructionPanel_Zorqa::RuleButton_onClick() {
    InstructionData::Init(languageInUse());
    showList(InstructionData::InstructionDataList_Rule);
}

void UI_InstructionPanel_Zorqa::PatternButton_onClick() {
    InstructionData::Init(languageInUse());
    showList(customList ? InstructionData_Zorqa::listsOf(variant_) : InstructionData::InstructionDataList_Korvane);
}

void UI_InstructionPanel_Zorqa::showList(const ByLanguage &lists) {
    const LanguageEnum language = languageInUse();
    unit_string = InstructionData::fan_unit_string[language];
    DataList.clear();
    if (const auto list = lists.find(language); list != lists.end())
        DataList.assign(list->second.begin(), list->second.end());
    Refresh();
}

void UI_InstructionPanel_Zorqa::DownButton_onClick() {
    InfiniteScrollView->MovePanel(0, kPageDown);
    InfiniteScrollView->object().setActive(false);
    InfiniteScrollView->object().setActive(true);
}

void UI_InstructionPanel_Zorqa::BackButton_onClick() {
    if (UI_Instruction)
        UI_Instruction->BackButton_onClick();
}

void UI_InstructionListItem_Zorqa::Refresh() {
    const auto item = record<const InstructionDataItem>();
    patternGen *strip = component<patternGen>();
    object().setActive(item != nullptr);
    if (!strip || !item)
        return;
    const UI_InstructionPanel_Zorqa *panel = World::current().find<UI_InstructionPanel_Zorqa>();
    object().setName(item->id);
    strip->title = item->key_title;
    strip->content = item->key_content;
    strip->fan = item->fan;
    strip->fan_unit = panel ? panel->unit_string : "";
    strip->SetLabel();
    strip->show(item->pattern);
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

void UI_Instruction_Zorqa::Scroll(float x) {
    ScrollView &list = *UI_InstructionPanel->InfiniteScrollView->component<ScrollView>();
    if (Count() >= 4)
        list.setDragAmount({0, std::clamp(list.dragAmount().y + x, 0.0f, 1.0f)});
}

void UI_Instruction_Zorqa::BackButton_onClick() {
    if (closed)
        closed();
}
