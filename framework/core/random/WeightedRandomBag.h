#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <ranges>
#include <span>
#include <stdexcept>
#include <vector>

#include "framework/core/random/IRandom.h"

namespace Orvo::Utils {

// Stores the weights of a WeightedRandomBag and draws an index.
class BaseWeightedRandomBag {
public:
    int Count() const { return static_cast<int>(_weights.size()); }

    // Returns the generator that the bag was created with, or the engine's if that is null.
    IRandom& RandomGenerator() const;

protected:
    explicit BaseWeightedRandomBag(std::shared_ptr<IRandom> generator) : _randomGenerator(std::move(generator)) {}

    void AddWeight(float weight);
    void RemoveWeight(int index);
    void ClearWeights();
    int Draw() const;  // returns a random index, or -1 if there is nothing to draw

private:
    std::shared_ptr<IRandom> _randomGenerator;
    std::vector<float> _weights;
    // The highest sum of weights up to each item. Negative weights make the sums decrease, but a binary search needs a sorted list.
    std::vector<float> _highestSums;
    float _accumulatedWeight = 0;
};

// A collection whose items are drawn with a probability proportional to their weight:
//
//     WeightedRandomBag<Quest*> bag(quests, &Quest::Weight, &Quest::IsOpen);
//     while (Quest* quest = bag.GetRandomAndRemove()) Offer(*quest);
template <class T>
class WeightedRandomBag : public BaseWeightedRandomBag {
public:
    static constexpr auto Any = [](const auto&) { return true; };

    explicit WeightedRandomBag(std::shared_ptr<IRandom> generator = nullptr) : BaseWeightedRandomBag(std::move(generator)) {}

    template <std::ranges::range Values, class WeightGetter, class Filter = decltype(Any)>
    WeightedRandomBag(const Values& values, WeightGetter weightGetter, Filter filter = Any, std::shared_ptr<IRandom> generator = nullptr)
        : WeightedRandomBag(std::move(generator)) {
        AddRange(std::views::all(values) | std::views::filter(filter), weightGetter);
    }

    // Creates a bag from records that each contain a value. The weight is taken from the record, and the filter is called with the value.
    // Null records are skipped.
    template <std::ranges::range Wrappers, class ValueGetter, class WeightGetter, class Filter = decltype(Any)>
    static WeightedRandomBag GenerateFrom(const Wrappers& values, ValueGetter valueGetter, WeightGetter weightGetter, Filter filter = Any,
                                          std::shared_ptr<IRandom> generator = nullptr) {
        WeightedRandomBag bag(std::move(generator));
        for (const auto& wrapper : values) {
            if constexpr (requires { wrapper == nullptr; }) {
                if (wrapper == nullptr) continue;
            }
            T value = std::invoke(valueGetter, wrapper);
            if (std::invoke(filter, value)) bag.AddEntry(std::move(value), std::invoke(weightGetter, wrapper));
        }
        return bag;
    }

    void AddEntry(T item, float weight) {
        _items.push_back(std::move(item));
        AddWeight(weight);
    }
    // Adds several items. The weight at an index belongs to the item at the same index. Throws if there are fewer weights than items.
    template <std::ranges::sized_range Items>
    void AddRange(const Items& items, std::span<const float> weights) {
        if (weights.size() < std::ranges::size(items)) throw std::invalid_argument("There are fewer weights than items");
        auto weight = weights.begin();
        for (const auto& item : items) AddEntry(item, *weight++);
    }
    template <std::ranges::range Items, class WeightGetter>
        requires std::invocable<WeightGetter&, std::ranges::range_reference_t<Items>>
    void AddRange(Items&& items, WeightGetter weightGetter) {
        for (const auto& item : items) AddEntry(item, std::invoke(weightGetter, item));
    }

    // Removes the first element that equals item. Returns false if there is no such element.
    bool TryRemoveEntry(const T& item) {
        auto found = std::ranges::find(_items, item);
        if (found == _items.end()) return false;
        TakeOut(static_cast<int>(found - _items.begin()));
        return true;
    }
    void Clear() {
        _items.clear();
        ClearWeights();
    }

    // Returns a random item, which stays in the bag. Returns null if the bag is empty.
    const T* TryGetRandom() const {
        int index = Draw();
        return index < 0 ? nullptr : &_items[index];
    }
    std::optional<T> TryGetRandomAndRemove() {
        int index = Draw();
        if (index < 0) return std::nullopt;
        return TakeOut(index);
    }
    // Return a random item. If the bag is empty, return a default value, such as null.
    T GetRandom() const {
        const T* item = TryGetRandom();
        return item ? *item : T();
    }
    T GetRandomAndRemove() { return TryGetRandomAndRemove().value_or(T()); }

private:
    T TakeOut(int index) {
        T item = std::move(_items[index]);
        _items.erase(_items.begin() + index);
        RemoveWeight(index);
        return item;
    }

    std::vector<T> _items;
};

}  // namespace Orvo::Utils
