#pragma once

#include <algorithm>
#include <random>
#include <unordered_set>
#include <vector>

#include "framework/core/collections/CollectionUtils.h"

namespace Orvo::Utils {

// List operations that the standard library doesn't offer in one call.
namespace ListExtensions {

template <class List>
bool IsIndexInRange(const List& list, int index) {
    return Core::CollectionUtils::TryGetAtIndex(list, index) != nullptr;
}

// Returns whether both lists have the same size and the same distinct elements. The order doesn't matter, nor how often an element occurs.
template <class T>
bool ListsEqual(const std::vector<T>& a, const std::vector<T>& b) {
    using Distinct = std::unordered_set<T>;
    return a.size() == b.size() && Distinct(a.begin(), a.end()) == Distinct(b.begin(), b.end());
}

// Moves one element from fromIndex to toIndex. The elements between these indices move by one place to close the gap.
template <class T>
void Shift(std::vector<T>& list, std::size_t fromIndex, std::size_t toIndex) {
    if (fromIndex == toIndex) return;
    if (std::max(fromIndex, toIndex) >= list.size()) throw std::out_of_range("An index is outside the list");
    auto from = list.begin() + fromIndex, to = list.begin() + toIndex;
    if (from < to) std::rotate(from, from + 1, to + 1);
    else std::rotate(to, from, from + 1);
}

// Returns the elements in random order, independent of the game's seeded random generator.
template <class T>
std::vector<T> Shuffle(std::vector<T> list) {
    std::ranges::shuffle(list, std::random_device());
    return list;
}

// Removes the given items and all null entries, and returns the number of removed entries. If itemsToRemoveList is shorter than srcList, each of
// its items removes one equal entry; otherwise all equal entries are removed. If itemsToRemoveList is empty, nothing is removed, not even null
// entries.
template <class T>
std::size_t RemoveUnion(std::vector<T>& srcList, const std::vector<T>& itemsToRemoveList) {
    if (srcList.empty() || itemsToRemoveList.empty()) return 0;
    if (itemsToRemoveList.size() < srcList.size()) {
        for (const T& item : itemsToRemoveList) {
            auto found = std::ranges::find(srcList, item);
            if (found != srcList.end()) *found = nullptr;
        }
    } else {
        for (T& item : srcList) {
            if (std::ranges::find(itemsToRemoveList, item) != itemsToRemoveList.end()) item = nullptr;
        }
    }
    return std::erase(srcList, nullptr);
}

}  // namespace ListExtensions

}  // namespace Orvo::Utils
