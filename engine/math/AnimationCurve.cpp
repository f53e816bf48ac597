/*
 * Evaluates a curve by finding the two keys around a time and blending their values and tangents.
 * The search relies on sorted keys, which is why keys from code and from files both pass through
 * the sorting constructor.
 */
#include "engine/math/AnimationCurve.h"

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/tween/Ease.h"

namespace Engine {

AnimationCurve::AnimationCurve(std::vector<Key> keys) : _keys(std::move(keys)) {
    // Keys with the same time keep their order, which decides the values on either side of a jump.
    std::stable_sort(_keys.begin(), _keys.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
}

AnimationCurve AnimationCurve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
    float slope = toTime == fromTime ? 0 : (toValue - fromValue) / (toTime - fromTime);
    return AnimationCurve({{fromTime, fromValue, slope, slope}, {toTime, toValue, slope, slope}});
}

float AnimationCurve::Evaluate(float time) const {
    if (_keys.empty()) return 0;
    if (time <= _keys.front().time) return _keys.front().value;
    if (time >= _keys.back().time) return _keys.back().value;

    // For a time strictly between the first and the last key, both neighbours exist, and a.time <=
    // time < b.time keeps width above zero.
    auto right = std::upper_bound(_keys.begin(), _keys.end(), time, [](float t, const Key& key) { return t < key.time; });
    const Key& a = *std::prev(right);
    const Key& b = *right;
    // An infinite tangent makes a step: the value stays the same until the next key.
    if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;

    float width = b.time - a.time;
    float t = (time - a.time) / width;
    float t2 = t * t;
    float t3 = t2 * t;
    // A cubic Hermite curve. Tangents are slopes per unit of time, hence the factor width. With
    // flat tangents from (0, 0) to (2, 10), time 0.5 gives t = 0.25 and the value 1.5625.
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * width * a.outTangent + (3 * t2 - 2 * t3) * b.value + (t3 - t2) * width * b.inTangent;
}

void AnimationCurve::Key::Describe(TypeBuilder<Key>& type) { type.Both<&Key::time, &Key::value, &Key::inTangent, &Key::outTangent>(); }

void WriteJson(JsonWriter& writer, const AnimationCurve& curve) { writer.Write(curve._keys); }
void ReadJson(const JsonReader& reader, AnimationCurve& curve) { curve = AnimationCurve(reader.Read<std::vector<AnimationCurve::Key>>()); }

EaseFunction::EaseFunction(AnimationCurve curve)
    : EaseFunction(Custom(
          [curve = std::move(curve)](float time, float duration, float, float) { return curve.Evaluate(duration <= 0 ? 1 : time / duration); })) {}

}  // namespace Engine
