// The sorting algorithm of ListExtension::SmartSort. When players are tied, the order of equal elements decides their places. All
// devices must get the same order, so the steps of the algorithm must not change. Two or three elements are compared in pairs. Up
// to 16 are sorted by insertion sort, which keeps the order of equal elements, and more by quicksort, or by heap sort if the
// recursion becomes too deep. The sort never accesses memory outside of the list, even if the comparison contradicts itself.
#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <span>
#include <utility>

namespace smart_sort {

constexpr std::size_t kMaxInsertionSort = 16;

template <class T, class Compare>
void orderPair(std::span<T> list, std::size_t left, std::size_t right, const Compare &compare) {
    if (left != right && compare(list[left], list[right]) > 0)
        std::swap(list[left], list[right]);
}

// Sorts a list of up to 16 elements.
template <class T, class Compare>
void sortShort(std::span<T> list, const Compare &compare) {
    // Each length needs exactly these steps, because they decide the order of equal elements, which must be the same on all devices.
    if (list.size() == 2) {
        orderPair(list, 0, 1, compare);
    } else if (list.size() == 3) {
        orderPair(list, 0, 1, compare);
        orderPair(list, 0, 2, compare);
        orderPair(list, 1, 2, compare);
    } else {
        for (std::size_t i = 1; i < list.size(); i++) {
            T moving = std::move(list[i]);
            std::size_t target = i;
            for (; target > 0 && compare(moving, list[target - 1]) < 0; target--)
                list[target] = std::move(list[target - 1]);
            list[target] = std::move(moving);
        }
    }
}

// Takes the median of the first, middle and last element as the pivot, moves smaller elements before it and larger ones behind it,
// and returns its index.
template <class T, class Compare>
std::size_t partition(std::span<T> list, const Compare &compare) {
    const std::size_t last = list.size() - 1, middle = last / 2;
    orderPair(list, 0, middle, compare);
    orderPair(list, 0, last, compare);
    orderPair(list, middle, last, compare);
    std::swap(list[middle], list[last - 1]); // the median is the pivot, and stays here until the end
    const T &pivot = list[last - 1];
    std::size_t left = 0, right = last - 1;
    while (left < right) { // the limits of the inner loops only matter if the comparison contradicts itself
        while (++left < last - 1 && compare(list[left], pivot) < 0) {}
        while (--right > 0 && compare(pivot, list[right]) < 0) {}
        if (left < right)
            std::swap(list[left], list[right]);
    }
    std::swap(list[left], list[last - 1]);
    return left;
}

// Sorts by quicksort, and by heap sort once the recursion is deeper than the limit.
template <class T, class Compare>
void introSort(std::span<T> list, int depthLimit, const Compare &compare) {
    while (list.size() > kMaxInsertionSort) {
        if (depthLimit-- == 0) { // quicksort is slow for this list, so heap sort continues
            const auto less = [&](const T &a, const T &b) { return compare(a, b) < 0; };
            std::make_heap(list.begin(), list.end(), less);
            std::sort_heap(list.begin(), list.end(), less);
            return;
        }
        const std::size_t pivot = partition(list, compare);
        introSort(list.subspan(pivot + 1), depthLimit, compare);
        list = list.first(pivot);
    }
    sortShort(list, compare);
}

} // namespace smart_sort

template <class T, class Compare>
void smartSort(std::span<T> list, const Compare &compare) {
    smart_sort::introSort(list, 2 * static_cast<int>(std::bit_width(list.size())), compare);
}
