// When a device last fetched a list: what it showed stays valid there until it is fetched anew, or until the first match
// that was chosen there has ended.
#pragma once

#include "game_server/call.h"

inline void noteShown(Call &call) {
    call.database.change(
        "INSERT INTO shown (player, device, list, time) VALUES (?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET time = ?4, played = 0",
        call.id(), call.device(), call.request.func, call.now.ToString());
}
// A match that was chosen there has ended, here or on the device that announced it.
inline void notePlayed(Call &call, APIRequestFunc list, std::int32_t event, const std::string &announcedBy) {
    for (const std::string &device : {call.device(), announcedBy})
        call.database.change("INSERT INTO shown (player, device, list, time, played) VALUES (?1, ?2, ?3, ?4, ?5) "
                             "ON CONFLICT DO UPDATE SET played = ?5",
                             call.id(), device, list, call.now.ToString(), event);
}
// Whether the last match since this device has fetched the list was one of that event.
inline bool hasPlayed(Call &call, APIRequestFunc list, std::int32_t event) {
    return call.database.number("SELECT played FROM shown WHERE player = ? AND device = ? AND list = ?", 0, call.id(), call.device(), list) == event;
}
inline DateTime shownAt(Call &call, APIRequestFunc list) {
    const Row row = call.database.find("SELECT time FROM shown WHERE player = ? AND device = ? AND list = ? AND played = 0", call.id(),
                                       call.device(), list);
    return row ? DateTime::read(row.text(0)).value_or(call.now) : call.now;
}
