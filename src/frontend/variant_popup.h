// VariantPopup: the list for choosing a rule variant, for example in statistics, rankings and friend rooms. In English, it only contains
// Korvane and Zung Jung.
#pragma once

#include "engine/widgets/popup_list.h"
#include "rules/tile.h"

class VariantPopup {
public:
    // Returns the variants that can be chosen in the player's language, in the order of the list.
    static std::vector<MJ_TYPE> offered();
    // Fills the list and selects a variant, which runs the list's `changed` callbacks. If the list does not contain the variant, its
    // number is used as the index of the entry, and if that is too large, the first entry is selected.
    static void fill(PopupList &list, MJ_TYPE mj_type, const std::vector<MJ_TYPE> &variants = offered());
    // Like fill, but if the list does not contain the variant, its name is shown although no entry is selected.
    static void fillAllowingOther(PopupList &list, MJ_TYPE mj_type, const std::vector<MJ_TYPE> &variants);
    // Shows this variant as selected, without running the list's `changed` callbacks.
    static void show(PopupList &list, MJ_TYPE variant);
    // Returns the selected variant, or `defaultVariant` if no entry is selected.
    static MJ_TYPE chosen(const PopupList &list, const std::vector<MJ_TYPE> &variants = offered(), MJ_TYPE defaultVariant = MJ_TYPE::Korvane);
    static std::string nameOf(MJ_TYPE variant); // empty for variants that players cannot choose
};
