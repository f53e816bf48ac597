#pragma once

#include <vector>

#include "engine/Fwd.h"

namespace Engine {

// A smooth curve through keys with tangents. It is constant before the first key and after the last one.
class AnimationCurve {
public:
    struct Key {
        float time = 0;
        float value = 0;
        float inTangent = 0;
        float outTangent = 0;

        bool operator==(const Key&) const = default;
        static void Describe(TypeBuilder<Key>& type);
    };

    AnimationCurve() = default;
    explicit AnimationCurve(std::vector<Key> keys);
    static AnimationCurve Linear(float fromTime, float fromValue, float toTime, float toValue);

    const std::vector<Key>& Keys() const { return _keys; }
    bool IsEmpty() const { return _keys.empty(); }
    float Evaluate(float time) const;

    bool operator==(const AnimationCurve&) const = default;
    // In files, a curve is written as a list of its keys.
    friend void WriteJson(JsonWriter& writer, const AnimationCurve& curve);
    friend void ReadJson(const JsonReader& reader, AnimationCurve& curve);

private:
    std::vector<Key> _keys;  // sorted by time
};

}  // namespace Engine
