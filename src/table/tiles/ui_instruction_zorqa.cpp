#include "table/tiles/ui_instruction_zorqa.h"

#include "engine/widgets/scroll_view.h"
#include "foundation/ui/user_setting.h"

#include <algorithm>

SCENE_CLASS(UI_InstructionListItem_Zorqa)
SCENE_OPTIONAL(UI_InstructionPanel_Zorqa, DownButton)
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
    if (DownButton)
        DownButton->clicked = Callback(this, &UI_InstructionPanel_Zorqa::DownButton_onClick);
    UI_ListPanel::Init();
}

Task UI_InstructionPanel_Zorqa::Show() {
    if (customList)
        Refresh();
    else
        PatternButton_onClick();
    co_await nextFrame();
}

void UI_InstructionPanel_Zorqa::setList(const std::vector<Pattern> &inputList, MJ_TYPE mj_type) {
    customList = true;
    InstructionData_Zorqa::setList(inputList, mj_type);
    showList(InstructionData_Zorqa::listsOf(mj_type));
}

void UI_InstructionPanel_Zorqa::showList(const InstructionData_Zorqa::ByLanguage &lists) {
    const LanguageEnum language = languageInUse();
    unit_string = InstructionData_Zorqa::fan_unit_string[language];
    DataList.clear();
    if (const auto list = lists.find(language); list != lists.end())
        DataList.assign(list->second.begin(), list->second.end());
    Refresh();
}

void UI_InstructionPanel_Zorqa::DownButton_onClick() {
    InfiniteScrollView->MovePanel(0, kPageDown);
}

void UI_InstructionListItem_Zorqa::Refresh() {
    const auto item = record<const InstructionDataItem>();
    patternGen *strip = component<patternGen>();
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
    UI_InstructionPanel->Init();
    UI_Control::Init();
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
