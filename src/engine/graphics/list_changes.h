// Finds what has changed between two lists of things that cover each other in their order.
#pragma once

#include <algorithm>
#include <cstddef>
#include <span>

// Pairs what is the same in both, without changing the order, and hands over what is gone and what is new. Outside the
// places of those, both lists show the same. A partner may have moved by some places, as others come and go.
template <class Item, class Same, class Paired, class Gone, class Came>
void compareLists(std::span<const Item> before, std::span<const Item> now, Same same, Paired paired, Gone gone, Came came) {
    constexpr std::size_t kReach = 64;
    std::size_t at = 0;
    for (const Item &item : now) {
        const std::size_t end = std::min(before.size(), at + kReach);
        std::size_t found = at;
        while (found < end && !same(before[found], item))
            ++found;
        if (found == end) {
            came(item);
            continue;
        }
        while (at < found)
            gone(before[at++]);
        paired(before[at++], item);
    }
    while (at < before.size())
        gone(before[at++]);
}
