// The list from which a rule variant is chosen in statistics, replays and rankings. In English only the house variant and
// Zung Jung are offered. What is chosen is told by its place in the list: two variants may bear one name.
#pragma once

#include "engine/widgets/popup_list.h"
#include "rules/tile.h"

class VariantPopup {
public:
    // The variants on offer in the player's language, in their order.
    static std::vector<MJ_TYPE> offered();
    // Fills the list and chooses a variant, which runs `changed`. One that is not on offer leads to the entry of its number,
    // and beyond the list to the first.
    static void fill(PopupList &list, MJ_TYPE mj_type, const std::vector<MJ_TYPE> &variants = offered());
    // The same, but one that is not on offer shows its name, and no entry is chosen.
    static void fillWith(PopupList &list, MJ_TYPE mj_type, const std::vector<MJ_TYPE> &variants);
    static MJ_TYPE chosen(const PopupList &list, const std::vector<MJ_TYPE> &variants = offered(), MJ_TYPE otherwise = MJ_TYPE::Korvane);
    static std::string nameOf(MJ_TYPE variant); // empty for one that is not played by choice
};
