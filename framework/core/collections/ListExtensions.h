#pragma once

#include <algorithm>
#include <random>
#include <unordered_set>
#include <vector>

#include "framework/core/collections/CollectionUtils.h"

namespace Orvo::Utils {

// Work on lists that the standard library has no single word for.
class ListExtensions {
public:
    template <class List>
    static bool IsIndexInRange(const List& list, int index) {
        return Core::CollectionUtils::TryGetAtIndex(list, index) != nullptr;
    }

    // As many elements, and the same ones but for how often each occurs.
    template <class T>
    static bool ListsEqual(const std::vector<T>& a, const std::vector<T>& b) {
        using Distinct = std::unordered_set<T>;
        return a.size() == b.size() && Distinct(a.begin(), a.end()) == Distinct(b.begin(), b.end());
    }

    // Moves one element; those between close up.
    template <class T>
    static void Shift(std::vector<T>& list, std::size_t fromIndex, std::size_t toIndex) {
        if (fromIndex == toIndex) return;
        if (std::max(fromIndex, toIndex) >= list.size()) throw std::out_of_range("The list has no such place");
        auto from = list.begin() + fromIndex, to = list.begin() + toIndex;
        if (from < to) std::rotate(from, from + 1, to + 1);
        else std::rotate(to, from, from + 1);
    }

    // Another order each time, whatever the game's own generator was seeded with.
    template <class T>
    static std::vector<T> Shuffle(std::vector<T> list) {
        std::ranges::shuffle(list, std::random_device());
        return list;
    }

    // Takes out what the second list names, and every entry that is none; returns how many went. A shorter second list
    // takes out one entry for each of its own, a longer one all that are equal.
    template <class T>
    static std::size_t RemoveUnion(std::vector<T>& srcList, const std::vector<T>& itemsToRemoveList) {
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
};

}  // namespace Orvo::Utils
