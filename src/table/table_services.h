// What the table asks of the windows around it that may not be there. Without them it gets along by itself.
#pragma once

#include "base/replaceable.h"
#include "engine/platform/input.h"

#include <string>

class TableServices : public Replaceable<TableServices> {
public:
    virtual ~TableServices() = default;

    // The windows after a match; false: the table shows the placings itself.
    virtual bool GameFinish() { return false; }
    // A replay has ended: the list of replays opens over the table. False: there is none.
    virtual bool Open_UI_Record() { return false; }
    virtual void ReplayRefused() {} // the hand's record cannot be played
    virtual void ReplayKey(KeyCode key) { (void)key; } // while a replay's hand runs
    // The settings over the table, while they are there.
    virtual bool hasSettings() const { return false; }
    virtual void OpenSettings() {}
    // Offers a file to the device's other programs.
    virtual void share(const std::string &path) { (void)path; }
};
