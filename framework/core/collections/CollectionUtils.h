#pragma once

#include <optional>
#include <ranges>
#include <unordered_set>
#include <vector>

#include "engine/objects/Ref.h"

namespace Orvo::Core {

// The result of a search: a pointer to the element, or an optional copy if the element wouldn't outlive the search. Null or nullopt if
// nothing was found.
template <class Range>
using Found = std::conditional_t<std::is_lvalue_reference_v<std::ranges::range_reference_t<Range>> &&
                                     (std::is_lvalue_reference_v<Range> || std::ranges::view<std::remove_cvref_t<Range>>),
                                 std::remove_reference_t<std::ranges::range_reference_t<Range>>*, std::optional<std::ranges::range_value_t<Range>>>;

// Searches and filters lists, ranges and views without allocating memory:
//
//     if (const Offer* offer = CollectionUtils::TryGetFirst(offers, &Offer::IsOpen)) Show(*offer);
class CollectionUtils {
public:
    static constexpr auto Any = [](const auto&) { return true; };

    template <std::ranges::input_range Range>
    static bool IsNullOrEmpty(const Range& source) {
        return std::ranges::begin(source) == std::ranges::end(source);
    }
    template <std::ranges::input_range Range>
    static bool IsNullOrEmpty(const Range* source) {
        return !source || IsNullOrEmpty(*source);
    }
    template <class List>
    static const List& EmptyIfNull(const List* source) {
        static const List empty;
        return source ? *source : empty;
    }

    template <class Range, class Predicate = decltype(Any)>
    static Found<Range> TryGetFirst(Range&& source, Predicate predicate = Any) {
        for (auto&& element : source) {
            if (std::invoke(predicate, element)) return AsFound<Range>(element);
        }
        return {};
    }
    // Returns the first element that is a T. The range may contain pointers, Refs or smart pointers to any class.
    template <class T, class Range, class Predicate = decltype(Any)>
    static T* TryGetFirstT(Range&& source, Predicate predicate = Any) {
        for (auto&& element : source) {
            T* object = Engine::As<T>(PointerTo(element));
            if (object && std::invoke(predicate, *object)) return object;
        }
        return nullptr;
    }
    template <class Range, class Predicate>
    static Found<Range> TryGetLast(Range&& source, Predicate predicate) {
        for (auto at = std::ranges::end(source); at != std::ranges::begin(source);) {
            if (std::invoke(predicate, *--at)) return AsFound<Range>(*at);
        }
        return {};
    }

    // Returns the index of the first element that equals value, or -1 if there is no such element.
    template <class Range, class T>
    static int IndexOf(const Range& source, const T& value) {
        int index = 0;
        for (const auto& element : source) {
            if (element == value) return index;
            ++index;
        }
        return -1;
    }
    template <class List>
    static auto* TryGetAtIndex(List& list, int index) {
        return index >= 0 && index < std::ssize(list) ? &list[index] : nullptr;
    }
    // Returns the element at the nearest valid index. Throws if the list is empty.
    template <class List>
    static auto& GetClamp(List& list, int index) {
        if (std::empty(list)) throw std::out_of_range("An empty list has no nearest element");
        return list[std::clamp<std::ptrdiff_t>(index, 0, std::ssize(list) - 1)];
    }

    // Returns the value of the key, or a value with its default contents if the map doesn't contain the key.
    template <class Map, class Key>
    static const typename Map::mapped_type& ValueOf(const Map& map, const Key& key) {
        static const typename Map::mapped_type none{};
        auto found = map.find(key);
        return found == map.end() ? none : found->second;
    }

    // Returns a view of the elements for which the predicate returns true. The view reads the source only while it is iterated.
    template <class Range, class Predicate>
    static auto Filter(Range&& source, Predicate predicate) {
        return std::views::filter(std::forward<Range>(source), std::move(predicate));
    }
    // Returns a view of all elements that are a T, as T*. The range may contain pointers, Refs or smart pointers to any class.
    template <class T, class Range>
    static auto Filter(Range&& source) {
        return std::views::transform(std::forward<Range>(source), [](const auto& element) { return Engine::As<T>(PointerTo(element)); }) |
               std::views::filter([](T* object) { return object != nullptr; });
    }

    template <class Range, class Less = std::less<>, class Key = std::identity>
    static bool IsOrdered(const Range& source, Less less = {}, Key key = {}) {
        return std::ranges::is_sorted(source, less, key);
    }
    // Returns whether both lists contain the same elements equally often. The order doesn't matter.
    template <class List, class Other>
    static bool HasSameContentsAs(const List& source, const Other& other) {
        using Contents = std::unordered_multiset<std::ranges::range_value_t<List>>;
        return std::size(source) == std::size(other) &&
               Contents(std::begin(source), std::end(source)) == Contents(std::begin(other), std::end(other));
    }

    // Returns a copy of source with at least count elements. Missing elements are added at the end as copies of value.
    template <class T>
    static std::vector<T> Pad(std::vector<T> source, std::size_t count, const T& value = {}) {
        if (source.size() < count) source.resize(count, value);
        return source;
    }
    template <class A, class B>
    static std::vector<std::pair<A, B>> Pack(const std::vector<A>& listA, const std::vector<B>& listB) {
        std::vector<std::pair<A, B>> pairs;
        pairs.reserve(listA.size());
        for (std::size_t i = 0; i < listA.size(); ++i) pairs.emplace_back(listA[i], listB.at(i));
        return pairs;
    }
    template <class A, class B>
    static std::pair<std::vector<A>, std::vector<B>> Unpack(const std::vector<std::pair<A, B>>& list) {
        std::pair<std::vector<A>, std::vector<B>> lists;
        lists.first.reserve(list.size());
        lists.second.reserve(list.size());
        for (const auto& [a, b] : list) {
            lists.first.push_back(a);
            lists.second.push_back(b);
        }
        return lists;
    }

private:
    template <class Range, class Element>
    static Found<Range> AsFound(Element&& element) {
        if constexpr (std::is_pointer_v<Found<Range>>) return &element;
        else return std::move(element);
    }

    template <class T>
    static T* PointerTo(T* object) {
        return object;
    }
    template <class T>
    static T* PointerTo(const Engine::Ref<T>& object) {
        return object.Get();
    }
    template <class Owner>
    static auto* PointerTo(const Owner& owner) {
        return owner.get();
    }
};

}  // namespace Orvo::Core
