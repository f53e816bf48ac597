/*
 * Keeps running sums of the weights and draws an index by searching for a random point in them.
 * The lists stay parallel to the items of the derived bag, so both must change together.
 */
#include "framework/core/random/WeightedRandomBag.h"

#include <algorithm>

#include "framework/core/random/EngineRandom.h"

namespace Orvo::Utils {

IRandom& BaseWeightedRandomBag::RandomGenerator() const {
    // Shared by all bags that have no generator of their own.
    static EngineRandom engine;
    return _randomGenerator ? *_randomGenerator : engine;
}

void BaseWeightedRandomBag::AddWeight(float weight) {
    _weights.push_back(weight);
    _accumulatedWeight += weight;
    _highestSums.push_back(_highestSums.empty() ? _accumulatedWeight : std::max(_highestSums.back(), _accumulatedWeight));
}

// Calculates all sums again, so that rounding errors of the removed item don't remain.
void BaseWeightedRandomBag::RemoveWeight(int index) {
    std::vector<float> weights = std::move(_weights);
    weights.erase(weights.begin() + index);
    ClearWeights();
    for (float weight : weights) AddWeight(weight);
}

void BaseWeightedRandomBag::ClearWeights() {
    _weights.clear();
    _highestSums.clear();
    _accumulatedWeight = 0;
}

int BaseWeightedRandomBag::Draw() const {
    float target = RandomGenerator().Next() * _accumulatedWeight;
    // Finds the first sum that reaches the target. Weights 1 and 3 give sums 1 and 4, so a random
    // number of 0.5 gives target 2 and index 1.
    auto drawn = std::ranges::partition_point(_highestSums, [target](float sum) { return !(sum >= target); });
    return drawn == _highestSums.end() ? -1 : static_cast<int>(drawn - _highestSums.begin());
}

}  // namespace Orvo::Utils
