// ExpBar: how the experience bar moves after a match: from the level and experience before it to those after it. The
// bar's middle is the start of the shown level; the right half leads to the next one, the left half is what is missing
// to this one. The bar stops at its ends, where a level is gained or lost.
#pragma once

#include "data/records/level_info.h"

#include <string>

class ExpBar {
public:
    struct Form {
        float seconds = 1, start = 0.5f, divisor = 2;
        int lowestToLose = 10; // below this level no loss is shown
    };
    enum class Crossing { None, Up, Down };

    // upper: the level is one above the player's own, and exp is what is missing to it. isProtected: in free play
    // experience ends at level 10 and never falls.
    ExpBar(int level, int exp, int gain, bool upper, bool isProtected, const Form &form);

    bool stands() const { return target_ == 0; }
    bool moves() const;
    Crossing move(float seconds);

    int level() const { return level_; }
    float fill() const { return fill_; }
    float exp() const { return exp_; }
    static float fillOf(float exp, int level, const Form &form);

    struct End {
        int level; // after a rise that of the record, also where the last frame stopped just short of it
        float fill;
        std::string text;
    };
    End end() const;

private:
    void planGain(int level, int exp, int gain);
    void planLoss(int level, int exp, int loss, bool upper);

    Form form_;
    int level_, startExp_, change_ = 0;
    LevelInfo after_;
    float fill_, exp_, target_ = 0; // target_: by how much the fill changes, levels passed included
    float moved_ = 0, passed_ = 0;
};
