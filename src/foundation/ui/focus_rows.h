// The remote's focus in a window or dialog: rows of objects from top to bottom, each from left to right, one of them
// focused. Moving never wraps, and a new row is always entered at its first object.
#pragma once

#include "engine/platform/input.h"
#include "engine/scene/scene_object.h"
#include "foundation/core/enum_names.h"

#include <vector>

ENUM_NAMES(KeyCode, KeypadEnter, UpArrow, DownArrow, RightArrow, LeftArrow)

class FocusRows {
public:
    using Row = std::vector<Ref<SceneObject>>;

    FocusRows() = default;
    FocusRows(std::vector<Row> rows) : rows_(std::move(rows)) { toStart(); }

    bool empty() const { return rows_.empty(); }
    void toStart();
    SceneObject *current() const;
    bool hasNextRow() const { return row_ + 1 < static_cast<int>(rows_.size()); }
    bool hasPreviousRow() const { return row_ > 0; }
    const Row *row() const;
    int index() const { return item_; } // within the row
    // False when there is nothing in that direction.
    bool moveRow(int by);
    bool moveItem(int by);
    bool focus(const SceneObject *object); // one of the current row
    bool focus(int index);

private:
    std::vector<Row> rows_;
    int row_ = 0, item_ = -1;
};
