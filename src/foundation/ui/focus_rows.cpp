#include "foundation/ui/focus_rows.h"

void FocusRows::toStart() {
    row_ = 0;
    item_ = rows_.empty() || rows_[0].empty() ? -1 : 0;
}

const FocusRows::Row *FocusRows::row() const {
    return row_ < static_cast<int>(rows_.size()) ? &rows_[static_cast<std::size_t>(row_)] : nullptr;
}

SceneObject *FocusRows::current() const {
    const Row *current = row();
    return current && item_ >= 0 && item_ < static_cast<int>(current->size()) ? (*current)[static_cast<std::size_t>(item_)].get() : nullptr;
}

bool FocusRows::moveRow(int by) {
    const int next = row_ + by;
    if (next < 0 || next >= static_cast<int>(rows_.size()))
        return false;
    row_ = next;
    item_ = rows_[static_cast<std::size_t>(next)].empty() ? -1 : 0;
    return true;
}

bool FocusRows::moveItem(int by) {
    return focus(item_ + by);
}

bool FocusRows::focus(int index) {
    if (!row() || index < 0 || index >= static_cast<int>(row()->size()))
        return false;
    item_ = index;
    return true;
}

bool FocusRows::focus(const SceneObject *object) {
    if (const Row *current = row())
        for (std::size_t i = 0; i < current->size(); ++i)
            if ((*current)[i].get() == object)
                return focus(static_cast<int>(i));
    return false;
}
