// The remote's focus in a window or dialog: rows of objects from top to bottom, each from left to right, one of them
// focused. Moving never wraps and passes over what is hidden; a new row is entered at its first object. Left and right pass
// over greyed buttons, too; the first of a row is entered all the same, so that the next key never means another button.
#pragma once

#include "base/enum_names.h"
#include "engine/platform/input.h"
#include "engine/scene/scene_object.h"

#include <vector>

ENUM_NAMES(KeyCode, KeypadEnter, UpArrow, DownArrow, RightArrow, LeftArrow)

class FocusRows {
public:
    using Row = std::vector<Ref<SceneObject>>;

    FocusRows() = default;
    FocusRows(std::vector<Row> rows) : rows_(std::move(rows)) { toStart(); }

    bool empty() const { return rows_.empty(); }
    void toStart();
    void settle(); // what had the focus may have been hidden since: the first thing in sight takes it
    SceneObject *current() const;
    bool hasNextRow() const { return shownRow(row_, 1) >= 0; }
    bool hasPreviousRow() const { return shownRow(row_, -1) >= 0; }
    const Row *row() const;
    int index() const { return item_; } // within the row
    // False when there is nothing in that direction.
    bool moveRow(int by);
    bool moveItem(int by);
    bool takes(KeyCode key); // an arrow, which moves the focus as far as there is something
    bool focus(const SceneObject *object);                 // false when it is in no row
    bool focus(int index);                                 // within the row
    void replaceRow(const SceneObject &holding, Row with); // the row that holds this object

private:
    int shownRow(int from, int by) const; // the next one with something in it to see, or -1
    int shownItem(int from, int by, bool passesGreyed = false) const;

    std::vector<Row> rows_;
    int row_ = 0, item_ = -1;
};
