// ExpBar: how the experience bar moves after a match: from the level and experience before it to those that the books hold
// after it. The bar's middle is the start of the shown level; the right half leads to the next one, the left half is what
// is missing to this one. The bar stops at its ends, where a level is gained or lost.
#pragma once

#include "data/records/play_records.h"

class ExpBar {
public:
    struct Form {
        float seconds = 1, start = 0.5f, divisor = 2;
    };
    enum class Crossing { None, Up, Down };

    ExpBar(const db_ply_record &before, const db_ply_record &after, const Form &form);

    bool moves() const;
    Crossing move(float seconds);

    int level() const { return level_; }
    int exp() const; // of the shown level; negative while a part of it is missing
    float fill() const;

private:
    double expAtLevel() const;

    Form form_;
    int from_, to_; // all experience, from level 1 on
    double now_;
    int level_, levelAfter_;
    float passed_ = 0;
};
