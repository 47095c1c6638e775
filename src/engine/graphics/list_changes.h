// Compares two lists of things that are drawn in order, to find what has to be redrawn.
#pragma once

#include <algorithm>
#include <cstddef>
#include <span>

// Matches equal items of the two lists in order, and calls
//  - onMatch(previousItem, currentItem) for each pair,
//  - onRemoved(item) for each other item of `previous`,
//  - onAdded(item) for each other item of `current`.
// An item that is further than kMaxShift entries from its expected index counts as removed and added. That costs some needless
// redrawing, but keeps the comparison fast.
template <class Item, class IsSame, class OnMatch, class OnRemoved, class OnAdded>
void compareLists(std::span<const Item> previous, std::span<const Item> current, IsSame isSame, OnMatch onMatch, OnRemoved onRemoved, OnAdded onAdded) {
    constexpr std::size_t kMaxShift = 64; // how far ahead an equal item is searched for; a longer search would be slow
    // Looks for each current item in the rest of the previous list. The previous items that this skips have been removed.
    std::size_t next = 0; // the first item of `previous` that has not been handled
    for (const Item &item : current) {
        const std::size_t end = std::min(previous.size(), next + kMaxShift);
        std::size_t match = next;
        while (match < end && !isSame(previous[match], item))
            ++match;
        if (match == end) {
            onAdded(item);
            continue;
        }
        while (next < match)
            onRemoved(previous[next++]);
        onMatch(previous[next++], item);
    }
    while (next < previous.size())
        onRemoved(previous[next++]);
}
