// ExpBar: animates the experience bar after a match, from the old level and experience to the new ones. The middle of the bar
// stands for the start of the displayed level. The right half shows the progress towards the next level. In the left half, the
// player has less experience than the level requires. When the bar reaches one of its ends, the displayed level changes.
#pragma once

#include "data/records/play_records.h"

class ExpBar {
public:
    struct Animation {
        float seconds = 1;             // the duration
        float fillAtLevelStart = 0.5f; // 0.5 is the middle of the bar
        float levelsPerBar = 2;        // how many levels of experience fit into the bar
    };
    enum class LevelChange { None, Up, Down };

    ExpBar(const db_ply_record &before, const db_ply_record &after, const Animation &animation);

    bool isMoving() const;
    LevelChange update(float seconds); // changes the displayed level by one at most

    int level() const { return level_; }
    int exp() const;    // since the start of the displayed level; can be negative
    float fill() const; // 0 to 1

private:
    double expAtLevel() const;

    Animation animation_;
    int startExp_, endExp_; // the total experience since level 1
    double currentExp_;
    int level_, endLevel_;
    float elapsedSeconds_ = 0;
};
