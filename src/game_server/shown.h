// When a player last fetched a list: what it showed stays valid for him until he fetches it anew, or until the first match
// that he chose there has ended.
#pragma once

#include "game_server/call.h"

inline void noteShown(Call &call) {
    call.database.change(
        "INSERT INTO shown (player, list, time) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET time = ?3, played = 0", call.id(),
        call.request.func, call.now.ToString());
}
inline void notePlayed(Call &call, APIRequestFunc list) { // a match that was chosen there has ended
    call.database.change("UPDATE shown SET played = 1 WHERE player = ? AND list = ?", call.id(), list);
}
inline DateTime shownAt(Call &call, APIRequestFunc list) {
    const Row row = call.database.find("SELECT time FROM shown WHERE player = ? AND list = ? AND played = 0", call.id(), list);
    return row ? DateTime::read(row.text(0)).value_or(call.now) : call.now;
}
