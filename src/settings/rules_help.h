// The help window for the rules. It lists all scoring patterns of a variant with example hands, and explains the terms of
// mahjong. In the menu it starts with this game's own variant, at the table with the one that is being played.
#pragma once

#include "engine/widgets/popup_list.h"
#include "table/table_windows.h"
#include "table/tiles/ui_instruction_panel.h"

class UI_InstructionPanel_v_By_Varn : public UI_InstructionPanel {
public:
    Ref<Button> FanListButton, MJ_WordsButton; // tabs for the patterns and for the terms
    MJ_TYPE mj_type_forinstuction = MJ_TYPE::Korvane; // the variant in the pattern tab

    void Init() override;
    void FanListButton_onClick();
    void FanList_onClick_ForDropDownTable(MJ_TYPE mj_type);
    void MJ_WordsButton_onClick();

private:
    void ButtonRefresh(const Ref<Button> &selectedTab);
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

    std::vector<MJ_TYPE> variants_; // the entries of the list
};
