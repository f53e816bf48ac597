#pragma once

#include <vector>

namespace Orvo::DataStructures {

// A range that designers configure. The lower limit may be greater than the upper one. Only ClampValueToRange doesn't support that.
struct FloatRange {
    static void Describe(auto& type) { type.template BothCapitalized<&FloatRange::LowerLimit, &FloatRange::UpperLimit>(); }

    float LinearEvaluateFor(float t) const;  // interpolates linearly: returns the lower limit if t is 0, and the upper one if t is 1
    // Position of the value between the limits, from 0 (lower) to 1 (upper); NaN if value equals both limits.
    float GetRangeRatio(float value) const;
    float RandomValueWithinRange() const;
    float GetMidPoint() const { return (LowerLimit + UpperLimit) * 0.5f; }
    float ClampValueToRange(float value) const;

    FloatRange WithLower(float lower) const { return {lower, UpperLimit}; }
    FloatRange WithUpper(float upper) const { return {LowerLimit, upper}; }
    FloatRange WithLowerPlus(float addition) const { return {LowerLimit + addition, UpperLimit}; }
    FloatRange WithUpperPlus(float addition) const { return {LowerLimit, UpperLimit + addition}; }

    std::string ToString() const { return fmt::format("[L: {} ] [U: {} ]", LowerLimit, UpperLimit); }
    bool operator==(const FloatRange&) const = default;

    float LowerLimit = 0;
    float UpperLimit = 0;
};

class IntegerRange {
public:
    static void Describe(auto& type) {
        type.template Fields<&IntegerRange::_lowerLimit, &IntegerRange::_upperLimit>();
        type.Saved("ll", &IntegerRange::_lowerLimit);
        type.Saved("up", &IntegerRange::_upperLimit);
    }

    IntegerRange() = default;
    IntegerRange(int lowerLimit, int upperLimit) : _lowerLimit(lowerLimit), _upperLimit(upperLimit) {}
    int LowerLimit() const { return _lowerLimit; }
    int UpperLimit() const { return _upperLimit; }

    float LinearEvaluateFor(float t) const { return AsFloats().LinearEvaluateFor(t); }
    float GetRangeRatio(float value) const { return AsFloats().GetRangeRatio(value); }
    // Returns a random whole number. The lower limit is included, the upper limit isn't, unless both are equal.
    float RandomValueWithinRange() const;
    float GetMidPoint() const { return static_cast<float>((_lowerLimit + _upperLimit) / 2); }
    float ClampValueToRange(float value) const { return AsFloats().ClampValueToRange(value); }

    // Returns middleValue, the next _upperLimit numbers above it, and the next _lowerLimit numbers below it. Negative numbers are replaced by 0.
    std::vector<int> GetIntegerVariationRange(int middleValue) const;

private:
    FloatRange AsFloats() const { return {static_cast<float>(_lowerLimit), static_cast<float>(_upperLimit)}; }

    int _lowerLimit = 0;
    int _upperLimit = 0;
};

}  // namespace Orvo::DataStructures
