#pragma once

#include "engine/math/Random.h"

namespace Orvo::DataStructures {

// A range that designers configure. Min may be larger than Max.
struct MinMaxPair {
    static void Describe(auto& type) { type.template BothCapitalized<&MinMaxPair::Min, &MinMaxPair::Max>(); }

    // Limit a value to the range. They differ only if Min is greater than Max: Clamp then compares the value with Min first, Limit with Max first.
    float Clamp(float value) const { return value < Min ? Min : value > Max ? Max : value; }
    float Limit(float value) const { return value > Max ? Max : value < Min ? Min : value; }
    float RandomValue() const { return Engine::Random::Range(Min, Max); }
    float Length() const { return Max - Min; }

    float Min = 0, Max = 0;
};

// A vector whose components are kept within limits.
class MinMaxVector2 {
public:
    static void Describe(auto& type) { type.template BothCapitalized<&MinMaxVector2::_vector, &MinMaxVector2::_minMax>(); }

    MinMaxVector2() = default;
    explicit MinMaxVector2(const glm::vec4& minMax) : _minMax(minMax) {}

    const Engine::Vector2& Value() const { return _vector; }
    void SetValue(const Engine::Vector2& value) {
        _vector = {MinMaxPair{_minMax.x, _minMax.y}.Clamp(value.x), MinMaxPair{_minMax.z, _minMax.w}.Clamp(value.y)};
    }
    void EnforceLimits() { SetValue(_vector); }
    operator Engine::Vector2() const { return _vector; }
    operator Engine::Vector3() const { return {_vector, 0}; }

private:
    Engine::Vector2 _vector{0, 0};
    glm::vec4 _minMax{0, 1, 0, 1};  // minimum x, maximum x, minimum y, maximum y
};

}  // namespace Orvo::DataStructures
