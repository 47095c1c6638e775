// FocusRows: remembers which object of a window or dialog has the focus of a TV remote or keyboard. The objects are arranged in
// rows from top to bottom, and each row from left to right.
//
// The focus never wraps around at an end, and it skips hidden objects. Up and down move to the first visible object of the next
// row, even if that is a disabled button: otherwise the next key press would act on a different button than the player expects.
// Left and right skip disabled buttons, too.
#pragma once

#include "base/enum_names.h"
#include "engine/platform/input.h"
#include "engine/scene/scene_object.h"

#include <vector>

// The names, for the log, of the keys that windows handle.
ENUM_NAMES(KeyCode, KeypadEnter, UpArrow, DownArrow, RightArrow, LeftArrow)

class FocusRows {
public:
    using Row = std::vector<Ref<SceneObject>>;

    FocusRows() = default;
    FocusRows(std::vector<Row> rows) : rows_(std::move(rows)) { toStart(); }

    bool empty() const { return rows_.empty(); }
    void toStart();
    void focusVisibleItem();      // if the focused object has been hidden, moves the focus to the first visible one
    SceneObject *current() const; // the focused object, or nullptr
    bool hasNextRow() const { return nextVisibleRow(rowIndex_, 1) >= 0; }
    bool hasPreviousRow() const { return nextVisibleRow(rowIndex_, -1) >= 0; }
    const Row *currentRow() const;               // nullptr if there are no rows
    int itemIndex() const { return itemIndex_; } // of the focused object within its row
    // Move the focus by one step, forwards (1) or backwards (-1). Return false when there is nothing in that direction.
    bool moveRow(int step);
    bool moveItem(int step);
    // Moves the focus if the key is an arrow. Returns whether it is one.
    bool handleArrow(KeyCode key);
    // Move the focus to this object, or to this index in the current row. Return false if it does not exist there.
    bool focus(const SceneObject *object);
    bool focus(int itemIndex);
    // Replaces the row that contains `member`.
    void replaceRow(const SceneObject &member, Row newRow);

private:
    // Return the index of the next row with a visible object, or of the next visible object in the current row; -1 if there is
    // none.
    int nextVisibleRow(int fromRow, int step) const;
    int nextVisibleItem(int fromItem, int step, bool skipDisabled = false) const;

    std::vector<Row> rows_;
    int rowIndex_ = 0, itemIndex_ = -1;
};
