#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/math/Vector.h"
#include "framework/core/random/RandomIndexEnumerator.h"

namespace Orvo::Utils {

// Random selections and amounts. Functions with the parameter customRng use that generator, or the global one if it is null.
//
//     Enemy* target = RandomHelper::RandomItem(enemiesInRange);   // null if the list is empty
//     for (Offer* offer : RandomHelper::RandomItemEnumerate(offers)) if (offer->TryShow()) break;
class RandomHelper {
public:
    // Returns the engine's generator, unless another one is set. Setting null resets it.
    static IRandom& GlobalRng();
    static void SetGlobalRng(std::shared_ptr<IRandom> globalRng);
    static IRandom& GlobalRNGIfNull(IRandom* random) { return random ? *random : GlobalRng(); }

    template <std::ranges::forward_range Range>
    static std::ranges::range_value_t<Range> RandomItem(Range&& source, IRandom* customRng = nullptr) {
        auto count = std::ranges::distance(source);
        if (count == 0) return {};
        return *std::ranges::next(std::ranges::begin(source), GlobalRNGIfNull(customRng).NextInt(0, static_cast<int>(count)));
    }
    template <class T>
    static std::optional<T> TryPopRandomItem(std::vector<T>& list, IRandom* customRng = nullptr) {
        if (list.empty()) return std::nullopt;
        auto picked = list.begin() + GlobalRNGIfNull(customRng).NextInt(0, static_cast<int>(list.size()));
        T item = std::move(*picked);
        list.erase(picked);
        return item;
    }

    // Returns count different random elements whose index is at least startIndex and below endIndex. An endIndex of -1 means the end of the list.
    template <class List, class T = std::ranges::range_value_t<List>>
    static std::vector<T> RandomItems(const List& items, int count, int startIndex = 0, int endIndex = -1, IRandom* customRng = nullptr) {
        std::vector<T> picked;
        for (int index : RandomIndices(static_cast<int>(std::size(items)), count, startIndex, endIndex, customRng)) {
            picked.push_back(items[index]);
        }
        return picked;
    }
    // Returns a view of all elements in random order. Each iteration uses a new order. The list must outlive the view.
    template <class List>
    static auto RandomItemEnumerate(List& items, IRandom* customRng = nullptr) {
        auto at = [&items](int index) -> decltype(auto) { return items[index]; };
        return std::views::transform(RandomIndexEnumerate(static_cast<int>(std::size(items)), customRng), at);
    }
    static RandomIndexEnumerable RandomIndexEnumerate(int length, IRandom* customRandom = nullptr) {
        return RandomIndexEnumerable(length, customRandom);
    }
    static RandomUshortIndexEnumerable RandomUshortIndexEnumerate(std::uint16_t length, IRandom* customRandom = nullptr) {
        return RandomUshortIndexEnumerable(length, customRandom);
    }
    template <class List>
    static void Shuffle(List& list, IRandom* customRng = nullptr) {
        for (int remaining = static_cast<int>(std::size(list)); remaining > 1; --remaining) {
            int picked = GlobalRNGIfNull(customRng).NextInt(remaining);
            std::swap(list[picked], list[remaining - 1]);
        }
    }

    // Returns a random index with a probability proportional to its weight. Returns the last index if all weights are 0, and -1 if weights is empty.
    static int RandomWeighted(std::span<const float> weights, IRandom* customRng = nullptr);

    struct WeightOf {
        float operator()(const auto& item) const {
            if constexpr (requires { item.Weight(); }) return item.Weight();
            else return item->Weight();
        }
    };
    // Select a random element with a probability proportional to its weight, and return its index or a copy. weightGetter returns the weight of an
    // element and can be omitted if elements have a function Weight(). For an empty list, RandomWeightedIndex returns 0 and RandomWeightedItem a
    // default value.
    template <class List, class WeightGetter = WeightOf>
    static int RandomWeightedIndex(const List& list, WeightGetter weightGetter = {}, IRandom* customRng = nullptr) {
        int count = static_cast<int>(std::size(list)), last = count - 1;
        if (count == 0) return 0;
        float total = 0, sum = 0;
        for (const auto& item : list) total += std::invoke(weightGetter, item);
        float target = GlobalRNGIfNull(customRng).NextFloat(0, total);
        for (int i = 0; i < count; ++i) {
            float weight = std::invoke(weightGetter, list[i]);
            sum += weight;
            if (sum > target) return i;
            if (weight > 0) last = i;  // used if rounding makes the target equal to the total
        }
        return last;
    }
    template <class List, class WeightGetter = WeightOf>
    static std::ranges::range_value_t<List> RandomWeightedItem(const List& list, WeightGetter weightGetter = {}, IRandom* customRng = nullptr) {
        if (std::empty(list)) return {};
        return list[RandomWeightedIndex(list, weightGetter, customRng)];
    }

    // Draw trialCount slots and return how often each was drawn. The results stay closer to the weights than independent draws, because
    // slots below their share become more probable. skewCoefficient controls how much; with 0, the draws are independent.
    using WeightsForCounts = std::function<std::vector<float>(std::span<const int> counts)>;
    static std::vector<int> RandomAdaptiveUniformSampling(int slotCount, int trialCount, float skewCoefficient = 1);
    static std::vector<int> RandomAdaptiveWeightedSampling(std::span<const float> weights, int trialCount, float skewCoefficient = 1);
    // Draws trialCount slots whose weights can change. Before each draw, weightGetter receives the previous results and returns the new weights.
    static std::vector<int> RandomAdaptiveDynamicWeightedSampling(int slotCount, const WeightsForCounts& weightGetter, int trialCount,
                                                                  float skewCoefficient = 1, bool breakIfZero = false);
    // Draws a single slot and returns its index. currentCounts contains how often each slot was drawn before. Returns -1 if the sum of the weights is
    // 0.
    static int RandomAdaptiveWeighted(IRandom& random, std::span<const float> weights, std::span<const int> currentCounts, float skewCoefficient = 1);

    // Returns a random number from min to max - 1. Uses the standard library's generator instead of the global one.
    static int RandomRange(int min, int max);
    static std::int64_t RandomRange(std::int64_t min, std::int64_t max);

    // Splits an amount into random parts whose sum is value.
    static std::vector<int> RandomValueDistribution(int value, int bucketCount, IRandom* customRng = nullptr);
    // Returns distinct sorted numbers from minValue to maxValue - 1. If there are fewer than arrayLength, returns all of them.
    static std::vector<int> RandomSortedUniqueRangedArray(int arrayLength, int minValue, int maxValue, IRandom* customRng = nullptr);

    static float NextGaussian(IRandom& r, float mu = 0, float sigma = 1);
    static float NextGaussian(float mu = 0, float sigma = 1) { return NextGaussian(GlobalRng(), mu, sigma); }
    static Engine::Vector3 NextSphericalRandom();  // returns a vector of length 1 with a random direction

private:
    static std::vector<int> RandomIndices(int size, int count, int startIndex, int endIndex, IRandom* customRng);
};

}  // namespace Orvo::Utils
