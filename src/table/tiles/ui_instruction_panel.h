// UI_InstructionPanel: a list of scoring patterns or of rules, each with its example hand and what it is worth. The pattern
// hint at the table and the help with the rules show theirs with it.
#pragma once

#include "engine/widgets/button.h"
#include "foundation/ui/ui_list_panel.h"
#include "table/tiles/instruction_data.h"

class UI_InstructionPanel : public UI_ListPanel {
public:
    Ref<Button> DownButton;  // a layout may leave it out
    std::string unit_string; // of what the patterns are worth

    void Init() override;
    Task Hide() override;
    void InputHandle(KeyCode key, SceneObject *cursor = nullptr) override;
    void Refresh() override;
    int Count() const { return static_cast<int>(DataList.size()); }
    void DownButton_onClick();

protected:
    // The entries in the player's language. Values count in fan, unless another text's key is named.
    void showList(const InstructionData::ByLanguage &lists, const char *unit = nullptr);

private:
    void OnListDisplayChange();
};

class UI_InstructionListItem : public UIDisplayItem {
public:
    void Refresh() override;
};
