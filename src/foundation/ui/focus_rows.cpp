#include "foundation/ui/focus_rows.h"

#include "engine/widgets/button.h"

#include <algorithm>

namespace {

// Ignores whether the parents are active, because a window sets its focus rows before it opens.
bool isHidden(const SceneObject *object) {
    return !object || !object->activeSelf();
}

bool isDisabled(const SceneObject *object) {
    const Button *button = object ? object->component<Button>() : nullptr;
    return button && !button->interactable();
}

} // namespace

int FocusRows::nextVisibleItem(int fromItem, int step, bool skipDisabled) const {
    const Row *row = currentRow();
    if (!row)
        return -1;
    for (int i = fromItem + step; i >= 0 && i < static_cast<int>(row->size()); i += step) {
        const SceneObject *object = (*row)[i].get();
        if (!isHidden(object) && !(skipDisabled && isDisabled(object)))
            return i;
    }
    return -1;
}

int FocusRows::nextVisibleRow(int fromRow, int step) const {
    for (int i = fromRow + step; i >= 0 && i < static_cast<int>(rows_.size()); i += step)
        for (const Ref<SceneObject> &item : rows_[i])
            if (!isHidden(item.get()))
                return i;
    return -1;
}

void FocusRows::toStart() {
    rowIndex_ = std::max(nextVisibleRow(-1, 1), 0);
    itemIndex_ = nextVisibleItem(-1, 1);
}

void FocusRows::focusVisibleItem() {
    if (!isHidden(current()))
        return;
    itemIndex_ = nextVisibleItem(-1, 1);
    if (itemIndex_ < 0)
        toStart();
}

const FocusRows::Row *FocusRows::currentRow() const {
    return rowIndex_ < static_cast<int>(rows_.size()) ? &rows_[rowIndex_] : nullptr;
}

SceneObject *FocusRows::current() const {
    const Row *row = currentRow();
    return row && itemIndex_ >= 0 && itemIndex_ < static_cast<int>(row->size()) ? (*row)[itemIndex_].get() : nullptr;
}

bool FocusRows::moveRow(int step) {
    const int next = nextVisibleRow(rowIndex_, step);
    if (next < 0)
        return false;
    rowIndex_ = next;
    itemIndex_ = nextVisibleItem(-1, 1);
    return true;
}

bool FocusRows::moveItem(int step) {
    return focus(nextVisibleItem(itemIndex_, step, true));
}

bool FocusRows::handleArrow(KeyCode key) {
    if (key == KeyCode::UpArrow || key == KeyCode::DownArrow)
        moveRow(key == KeyCode::UpArrow ? -1 : 1);
    else if (key == KeyCode::LeftArrow || key == KeyCode::RightArrow)
        moveItem(key == KeyCode::LeftArrow ? -1 : 1);
    else
        return false;
    return true;
}

bool FocusRows::focus(int itemIndex) {
    const Row *row = currentRow();
    if (!row || itemIndex < 0 || itemIndex >= static_cast<int>(row->size()))
        return false;
    itemIndex_ = itemIndex;
    return true;
}

// Moves the focus to this object, in whichever row it is. Returns false if it is in none.
bool FocusRows::focus(const SceneObject *object) {
    if (!object)
        return false;
    for (std::size_t i = 0; i < rows_.size(); ++i)
        if (const auto found = std::ranges::find(rows_[i], object, &Ref<SceneObject>::get); found != rows_[i].end()) {
            rowIndex_ = static_cast<int>(i);
            itemIndex_ = static_cast<int>(found - rows_[i].begin());
            return true;
        }
    return false;
}

void FocusRows::replaceRow(const SceneObject &member, Row newRow) {
    const auto containsMember = [&](const Row &row) { return std::ranges::find(row, &member, &Ref<SceneObject>::get) != row.end(); };
    if (const auto found = std::ranges::find_if(rows_, containsMember); found != rows_.end())
        *found = std::move(newRow);
}
