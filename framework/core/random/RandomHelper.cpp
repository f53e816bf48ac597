/*
 * Makes random choices from weights, ranges and amounts. The weighted draws here end in PickAt,
 * which maps one number from 0 to 1 to an index. The adaptive ones first change the weights with
 * Skew according to earlier counts, and the sampling functions add each result to the counts
 * before the next draw. Numbers come from the global generator, from one that the caller passes
 * or, for RandomRange, from a separate generator that SetGlobalRng doesn't affect.
 */
#include "framework/core/random/RandomHelper.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <set>

#include "engine/math/Truncate.h"
#include "framework/core/numbers/MathHelper.h"
#include "framework/core/random/EngineRandom.h"
#include "framework/core/random/SystemRandom.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

namespace {

std::shared_ptr<IRandom>& GlobalGenerator() {
    static std::shared_ptr<IRandom> generator;
    return generator;
}

SystemRandom& SystemRng() {
    static SystemRandom generator;
    return generator;
}

float Sum(std::span<const float> values) {
    float sum = 0;
    for (float value : values) sum += value;
    return sum;
}

// If all weights are 0, they become NaN. PickAt then finds no match and returns the last index.
void DivideBySum(std::vector<float>& weights) {
    float sum = Sum(weights);
    for (float& weight : weights) weight /= sum;
}

// Returns the first index whose running sum exceeds the given share of the total. If rounding makes the share equal to the total, returns
// the last index with a weight.
int PickAt(std::span<const float> weights, float share) {
    float target = Sum(weights) * share, sum = 0;
    // One more than the index to return, so that empty weights give -1.
    std::size_t last = weights.size();
    for (std::size_t i = 0; i < weights.size(); ++i) {
        sum += weights[i];
        // The comparison is strict so that a slot of weight 0 is never picked here, even if target
        // is 0. For weights 1, 0, 3 and a share of 0.25, target is 1 and the running sums are 1,
        // 1, 4, so the result is 2.
        if (target < sum) return static_cast<int>(i);
        if (weights[i] > 0) last = i + 1;
    }
    return static_cast<int>(last) - 1;
}

// Returns the factor that increases the weight of a slot which was drawn too rarely. standing is the number of its draws divided by its share of the
// weights, highest is the largest standing of all slots.
float Skew(float highest, float standing, float coefficient) {
    // Adding 1 gives the slot with the highest standing a factor of 1 instead of 0, so it can
    // still be drawn.
    return static_cast<float>(std::pow(highest - standing + 1, static_cast<double>(coefficient)));
}

// Adjusts the weights according to how often each slot was already drawn.
std::vector<float> AdaptWeights(std::span<const float> weights, std::span<const int> counts, float skewCoefficient) {
    if (counts.empty()) throw std::invalid_argument("There are no slots to choose from");
    if (weights.size() < counts.size()) throw std::out_of_range("There are fewer weights than slots");
    std::vector<float> shares(weights.begin(), weights.end()), standingPerSlot;
    DivideBySum(shares);
    shares.resize(counts.size());

    // A slot without a share can't be divided by it. Its standing doesn't matter, because its
    // weight stays 0.
    for (std::size_t i = 0; i < counts.size(); ++i) standingPerSlot.push_back(shares[i] == 0 ? 0 : static_cast<float>(counts[i]) / shares[i]);
    float highest = std::ranges::max(standingPerSlot);
    // For weights 1 and 3 with one draw each and coefficient 1, the standings are 4 and 1.33 and
    // the factors 1 and 3.67. The shares change from 0.25 and 0.75 to about 0.08 and 0.92.
    for (std::size_t i = 0; i < counts.size(); ++i) shares[i] *= Skew(highest, standingPerSlot[i], skewCoefficient);
    DivideBySum(shares);
    return shares;
}

}  // namespace

IRandom& RandomHelper::GlobalRng() {
    std::shared_ptr<IRandom>& generator = GlobalGenerator();
    // Also creates a new generator after SetGlobalRng was called with null.
    if (!generator) generator = std::make_shared<EngineRandom>();
    return *generator;
}

void RandomHelper::SetGlobalRng(std::shared_ptr<IRandom> globalRng) { GlobalGenerator() = std::move(globalRng); }

std::vector<int> RandomHelper::RandomIndices(int size, int count, int startIndex, int endIndex, IRandom* customRng) {
    int end = endIndex == -1 ? size : endIndex;
    bool isInside = startIndex >= 0 && startIndex <= end && end <= size;
    if (!isInside || count < 0 || count > end - startIndex) throw std::invalid_argument("The range has fewer elements than requested");

    std::vector<int> picked;
    // The enumerator counts from 0 and doesn't repeat an index. For a range from 2 to 5 it returns
    // 0, 1 and 2, which become 2, 3 and 4. The result is in the order of the draws.
    RandomIndexEnumerator indices(end - startIndex, customRng);
    while (count-- > 0 && indices.MoveNext()) picked.push_back(startIndex + indices.Current());
    return picked;
}

int RandomHelper::RandomWeighted(std::span<const float> weights, IRandom* customRng) {
    return PickAt(weights, GlobalRNGIfNull(customRng).NextFloat());
}

std::vector<int> RandomHelper::RandomAdaptiveUniformSampling(int slotCount, int trialCount, float skewCoefficient) {
    if (slotCount < 1 && trialCount > 0) throw std::invalid_argument("There are no slots to choose from");
    std::vector<int> counts(slotCount);
    std::vector<float> weights(slotCount);
    for (int trial = 0; trial < trialCount; ++trial) {
        int highest = std::ranges::max(counts);
        // Uses the plain counts as standings, not counts divided by shares. For counts 2 and 0 and
        // coefficient 1, the weights are 1 and 3, whereas AdaptWeights would use the factors 1 and
        // 5.
        for (int i = 0; i < slotCount; ++i) weights[i] = Skew(static_cast<float>(highest), static_cast<float>(counts[i]), skewCoefficient);
        DivideBySum(weights);
        ++counts[RandomWeighted(weights)];
    }
    return counts;
}

std::vector<int> RandomHelper::RandomAdaptiveWeightedSampling(std::span<const float> weights, int trialCount, float skewCoefficient) {
    std::vector<int> counts(weights.size());
    for (int trial = 0; trial < trialCount; ++trial) ++counts[RandomWeighted(AdaptWeights(weights, counts, skewCoefficient))];
    return counts;
}

std::vector<int> RandomHelper::RandomAdaptiveDynamicWeightedSampling(int slotCount, const WeightsForCounts& weightGetter, int trialCount,
                                                                     float skewCoefficient, bool breakIfZero) {
    std::vector<int> counts(slotCount);
    for (int trial = 0; trial < trialCount; ++trial) {
        std::vector<float> weights = weightGetter(counts);
        // Also true if weightGetter returns an empty list. After the break, the counts add up to
        // less than trialCount.
        if (breakIfZero && std::ranges::all_of(weights, [](float weight) { return weight < 0.00001f; })) {
            Debug::LogError("All weights are close to zero, breaking the loop");
            break;
        }
        ++counts[RandomWeighted(AdaptWeights(weights, counts, skewCoefficient))];
    }
    return counts;
}

int RandomHelper::RandomAdaptiveWeighted(IRandom& random, std::span<const float> weights, std::span<const int> currentCounts, float skewCoefficient) {
    // Checked first because AdaptWeights throws if there are no counts and can't divide by a sum
    // of 0.
    if (Sum(weights) == 0 || currentCounts.empty()) return -1;
    std::vector<float> adapted = AdaptWeights(weights, currentCounts, skewCoefficient);
    return Sum(adapted) == 0 ? -1 : PickAt(adapted, random.NextFloat());
}

int RandomHelper::RandomRange(int min, int max) { return SystemRng().NextInt(min, max); }

std::int64_t RandomHelper::RandomRange(std::int64_t min, std::int64_t max) {
    // For min 10, max 13 and a draw of 0.9, 2.7 is rounded down to 2 and the result is 12.
    return min + Engine::Truncate<std::int64_t>(std::floor(SystemRng().NextDouble() * static_cast<double>(max - min)));
}

std::vector<int> RandomHelper::RandomValueDistribution(int value, int bucketCount, IRandom* customRng) {
    if (bucketCount < 1) throw std::invalid_argument("An amount must be split into at least one part");
    std::vector<float> shares;
    for (int i = 0; i < bucketCount; ++i) shares.push_back(GlobalRNGIfNull(customRng).NextFloat());
    // Without this, the division by the sum would be 0 / 0. Equal shares are used instead.
    if (Sum(shares) == 0) std::ranges::fill(shares, 1.0f);

    // Limits each part to the remaining amount, because the rounded parts could have a greater sum than value.
    float sum = Sum(shares);
    std::vector<int> parts;
    int remaining = value;
    for (int i = 0; i < bucketCount - 1; ++i) {
        int part = MathHelper::RoundToInt(shares[i] / sum * static_cast<float>(value));
        // If 3 is split into 5 equal shares, each 0.6 is rounded to 1. The first three parts use
        // up the amount, so the fourth is limited to 0.
        parts.push_back(MathHelper::Limit(part, 0, remaining));
        remaining -= parts.back();
    }
    // The last part takes what rounding left over, which makes the sum exact.
    parts.push_back(remaining);
    return parts;
}

std::vector<int> RandomHelper::RandomSortedUniqueRangedArray(int arrayLength, int minValue, int maxValue, IRandom* customRng) {
    if (arrayLength < 0 || maxValue < minValue) throw std::invalid_argument("The length or the range of the numbers is negative");
    // Calculated with 64 bits because the difference of two ints can overflow an int.
    std::int64_t available = std::int64_t{maxValue} - minValue;
    // With at least twice as many numbers as needed, each draw is new with a probability above one
    // half, so repeating is cheap. Otherwise all numbers are listed, and that list is shorter than
    // twice arrayLength.
    bool isSparse = available > arrayLength && available >= std::int64_t{arrayLength} * 2;
    if (isSparse) {
        std::set<int> drawn;
        while (std::ssize(drawn) < arrayLength) drawn.insert(GlobalRNGIfNull(customRng).NextInt(minValue, maxValue));
        return {drawn.begin(), drawn.end()};
    }

    std::vector<int> remaining(available), drawn;
    std::iota(remaining.begin(), remaining.end(), minValue);
    // From here on there are more numbers than needed, so TryPopRandomItem always finds one.
    if (available <= arrayLength) return remaining;
    while (std::ssize(drawn) < arrayLength) drawn.push_back(*TryPopRandomItem(remaining, customRng));
    std::ranges::sort(drawn);
    return drawn;
}

// Box-Muller transform: two uniform draws give one normal value, which is scaled by sigma and
// moved by mu.
float RandomHelper::NextGaussian(IRandom& r, float mu, float sigma) {
    constexpr float fullCircle = 6.2831855f;
    float distance = r.NextFloat();
    while (distance == 0) distance = r.NextFloat();  // 0 has no logarithm
    return std::sqrt(-2 * std::log(distance)) * std::sin(r.NextFloat() * fullCircle) * sigma + mu;
}

Engine::Vector3 RandomHelper::NextSphericalRandom() {
    for (;;) {
        // The density of three independent normal values depends only on the length of the vector,
        // so no direction is preferred. Points from a cube would favour its corners.
        float x = NextGaussian(), y = NextGaussian(), z = NextGaussian();
        if (x != 0 || y != 0 || z != 0) return Engine::Vector3(x, y, z) * (1 / std::sqrt(x * x + y * y + z * z));
    }
}

}  // namespace Orvo::Utils
