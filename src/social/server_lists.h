// What the windows that show lists of the server share: when a list is fetched anew, how its texts come in the player's
// language, and how the player hears what has been received.
#pragma once

#include "data/store/stamps.h"
#include "server/connection_manager.h"

// Texts in the language of the save, fetched once for each language.
class ServerTexts {
public:
    using Call = ServerCall (*)();
    explicit ServerTexts(Call call) : call_(call) {}

    bool isStale() const;
    // `then` runs after a success. A server that counts other texts than the device has emptied its list: it is asked again,
    // three times at most.
    void fetch(Component &owner, std::function<void()> then);
    void resetTries() { tries_ = 0; }

private:
    Call call_;
    int language_ = -1, tries_ = 0;
};

// Older than an hour; but while the server works on its lists, at each full hour, the old one is kept.
bool isOutOfDate(DateTime fetched);

// What the last call has brought: tells it, and then goes on, however the box is closed. False: nothing.
bool tellReceived(std::function<void()> then);
