// The rules help: every scoring pattern of a rule variant with an example hand, and the words of mahjong. The menu opens it
// on the house variant, the table on the one that is played.
#pragma once

#include "engine/widgets/popup_list.h"
#include "table/scene_parts.h"
#include "table/tiles/ui_instruction_panel.h"

class UI_InstructionPanel_v_By_Varn : public UI_InstructionPanel {
public:
    Ref<Button> FanListButton, MJ_WordsButton; // the tabs
    MJ_TYPE mj_type_forinstuction = MJ_TYPE::Korvane; // the variant behind the first one

    void Init() override;
    void FanListButton_onClick();
    void FanList_onClick_ForDropDownTable(MJ_TYPE mj_type);
    void MJ_WordsButton_onClick();

private:
    void ButtonRefresh(const Ref<Button> &chosen);
};

class UI_Instruction_v_By_Varn : public TableHelpWindow {
public:
    Ref<PopupList> Instruction_MJTypePopUpList;
    Ref<UI_InstructionPanel_v_By_Varn> InstructionPanel;
    MJ_TYPE mj_type = MJ_TYPE::Korvane;

    void Init() override;
    Task Show() override;
    Task Hide() override;
    void setupInstruction_Mjtype(MJ_TYPE mjtype) override;

private:
    void onPopUpListValueChange();

    std::vector<MJ_TYPE> variants_; // on offer, as they stand in the list
};
