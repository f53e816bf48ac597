/*
 * Implements interpolation, ratios, random values and clamping for ranges.
 */
#include "framework/saving/variables/FloatRange.h"

#include "engine/math/Random.h"

namespace Orvo::DataStructures {

float FloatRange::LinearEvaluateFor(float t) const { return LowerLimit + std::clamp(t, 0.f, 1.f) * (UpperLimit - LowerLimit); }
// Also works for descending limits: from 10 to 0, the value 7.5 gives -2.5 / -10 = 0.25. If both
// limits are 5, the value 7 gives infinity, which is clamped to 1.
float FloatRange::GetRangeRatio(float value) const { return std::clamp((value - LowerLimit) / (UpperLimit - LowerLimit), 0.f, 1.f); }
float FloatRange::RandomValueWithinRange() const { return Engine::Random::Range(LowerLimit, UpperLimit); }
float FloatRange::ClampValueToRange(float value) const { return value < LowerLimit ? LowerLimit : value > UpperLimit ? UpperLimit : value; }

float IntegerRange::RandomValueWithinRange() const { return static_cast<float>(Engine::Random::Range(_lowerLimit, _upperLimit)); }

// The limits are numbers of steps here, not bounds. With limits 2 and 1, middleValue 1 gives 1, 2,
// 0. Repeated zeros are kept.
std::vector<int> IntegerRange::GetIntegerVariationRange(int middleValue) const {
    std::vector<int> values{middleValue};
    for (int step = 1; step <= _upperLimit; ++step) values.push_back(middleValue + step);
    for (int step = 1; step <= _lowerLimit; ++step) values.push_back(std::max(0, middleValue - step));
    return values;
}

}  // namespace Orvo::DataStructures
