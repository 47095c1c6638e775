// TableServices: what higher modules do for the table. The default implementations do nothing; the table works without them.
#pragma once

#include "base/replaceable.h"
#include "engine/platform/input.h"

#include <string>

class TableServices : public Replaceable<TableServices> {
public:
    virtual ~TableServices() = default;

    // Shows the results of a match. Returns false if there are no windows for that; then the table shows the final places.
    virtual bool GameFinish() { return false; }
    // Opens the list of replays over the table after a replay. Returns false if there is no such list.
    virtual bool Open_UI_Record() { return false; }
    virtual void ReplayRejected() {}                         // called when the record of a round cannot be played
    virtual void HandleReplayKey(KeyCode key) { (void)key; } // called while a replay runs
    // Opens the settings over the table, if the program has them.
    virtual bool hasSettings() const { return false; }
    virtual void OpenSettings() {}
    // Lets the player send a file to another program of the device.
    virtual void share(const std::string &path) { (void)path; }
};
