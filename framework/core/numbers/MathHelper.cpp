/*
 * Rounds numbers and calculates with angles, vectors and rotations. The Round overloads end in
 * RoundAs, which applies the mode, and RoundToInt adds the conversion to an integer; for doubles
 * this is ToInt, which throws if the result doesn't fit. SmoothDampQuaternion is the one function
 * with state between calls: the caller keeps currentVelocity and passes it in again.
 */
#include "framework/core/numbers/MathHelper.h"

#include <fmt/format.h>

#include "engine/math/SmoothDamp.h"
#include "engine/math/Truncate.h"
#include "framework/core/numbers/VectorExtensionMethods.h"

namespace Orvo::Utils {

namespace {

using Engine::Quaternion;
using Engine::Vector3;
using RoundingMode = MathHelper::RoundingMode;

// Adding 0.5 in the precision of T can round up: 0.49999997f becomes 1. Results depend on that, so don't change it.
template <class T>
T RoundToNearestEven(T value) {
    T whole, fraction = std::modf(value, &whole);
    bool isHalf = std::abs(fraction) == T(0.5);
    if (isHalf && std::fmod(whole, T(2)) == 0) return whole;
    // Only an exact half is special: 2.5 has already returned the even 2, while 3.5 gets here and
    // becomes 4, and -3.5 becomes -4.
    return value < 0 ? std::ceil(value - T(0.5)) : std::floor(value + T(0.5));
}

template <class T>
T RoundAs(T value, RoundingMode mode) {
    switch (mode) {
        case RoundingMode::Floor: return std::floor(value);
        case RoundingMode::Nearest: return RoundToNearestEven(value);
        case RoundingMode::Ceil: return std::ceil(value);
        case RoundingMode::None: return value;
    }
    throw std::out_of_range(fmt::format("Unknown RoundingMode {}", static_cast<int>(mode)));
}

template <class T>
T RoundDigits(T value, int digits, RoundingMode mode) {
    T scale = static_cast<T>(std::pow(10.0, digits));
    return RoundAs(scale * value, mode) / scale;
}

float DegreesBetween(const Quaternion& a, const Quaternion& b) {
    // A quaternion and its negation are the same rotation, hence the absolute value. The upper
    // limit keeps rounding errors from making acos return NaN.
    float cosine = std::min(std::abs(glm::dot(a, b)), 1.0f);
    return cosine > 0.999999f ? 0 : glm::degrees(std::acos(cosine) * 2);
}

}  // namespace

float MathHelper::Round(float value, RoundingMode mode) { return RoundAs(value, mode); }
double MathHelper::Round(double value, RoundingMode mode) { return RoundAs(value, mode); }
float MathHelper::Round(float value, int digits, RoundingMode mode) { return RoundDigits(value, digits, mode); }
double MathHelper::Round(double value, int digits, RoundingMode mode) { return RoundDigits(value, digits, mode); }

// In double, adding 0.5 doesn't round up to the next integer: with Nearest, 0.49999997f becomes 0
// here, but 1 in Round for floats.
int MathHelper::RoundToInt(float value, RoundingMode mode) { return Engine::Truncate<int>(Round(static_cast<double>(value), mode)); }

int MathHelper::RoundToInt(double value, RoundingMode mode) { return ToInt(Round(value, mode)); }

int MathHelper::MultiplyAndRound(int value, float byValue, RoundingMode mode) { return RoundToInt(static_cast<float>(value) * byValue, mode); }

int MathHelper::ToInt(double value) {
    // The limits follow from rounding halves to even: -2147483648.5 becomes -2147483648 and fits,
    // but 2147483647.5 would become 2147483648. NaN fails the comparisons and throws.
    bool fits = value >= -2147483648.5 && value < 2147483647.5;
    if (!fits) throw std::overflow_error(fmt::format("{} doesn't fit into an int", value));
    return static_cast<int>(std::nearbyint(value));
}

int MathHelper::RoundToNearest(int i, int nearest) {
    if (nearest < 1 || nearest % 10 != 0) throw std::out_of_range("Must round to a positive multiple of 10");
    return (i + nearest / 2) / nearest * nearest;
}

double MathHelper::RoundToXLeadingDigits(double origValue, int leadingDigits, RoundingMode decimalDigitsRoundingMode) {
    if (std::abs(origValue) < 10 || !std::isfinite(origValue)) return Round(origValue, decimalDigitsRoundingMode);
    // For 12345 and two leading digits, zeros is 3: the value becomes 12.345, then 12 and finally
    // 12000. If zeros isn't positive, the number is just rounded to an integer.
    int zeros = CountDigits(origValue) - leadingDigits;
    double value = origValue;
    for (int i = 0; i < zeros; ++i) value /= 10;
    value = std::round(value);
    for (int i = 0; i < zeros; ++i) value *= 10;
    return value;
}

int MathHelper::CountDigits(double number) { return Engine::Truncate<int>(std::floor(std::log10(std::abs(number)) + 1)); }

float MathHelper::Average(std::span<const float> values) {
    float sum = 0;
    for (float value : values) sum += value;
    return sum / static_cast<float>(values.size());
}

float MathHelper::PositiveModulo(float x, float m) {
    float remainder = std::fmod(x, m);
    // fmod takes the sign of x: -30 modulo 360 gives -30, which adding m turns into 330.
    bool isOtherSide = (m > 0 && remainder < 0) || (m < 0 && remainder > 0);
    return isOtherSide ? remainder + m : remainder;
}

float MathHelper::LimitAngle(float value, float min, float max) {
    if (min <= max) return Limit(value, min, max);
    if (!IsOutsideAngle(value, min, max)) return value;
    // Here the range passes through zero, for example from 300 to 60. The gap outside it is split
    // in the middle, at 180: 100 becomes 60 and 200 becomes 300.
    return (min + max) * 0.5f < value ? min : max;
}

bool MathHelper::IsOutsideAngle(float value, float min, float max) {
    if (min < max) return IsOutsideLimit(value, min, max);
    return min == max || !(value > min || value < max);
}

Vector3 MathHelper::SetVectorLength(const Vector3& vector, float size) { return Core::VectorExtensionMethods::Normalize(vector) * size; }

std::optional<Vector3> MathHelper::LinePlaneIntersection(const Vector3& linePoint, const Vector3& lineVec, const Vector3& planeNormal,
                                                         const Vector3& planePoint) {
    float slope = glm::dot(lineVec, planeNormal);
    // The line runs parallel to the plane or lies in it, so there is no single intersection.
    if (slope == 0) return std::nullopt;
    return linePoint + SetVectorLength(lineVec, glm::dot(planePoint - linePoint, planeNormal) / slope);
}

Quaternion MathHelper::SmoothDampQuaternion(const Quaternion& current, const Quaternion& target, float& currentVelocity, float smoothTime,
                                            float maxSpeed, float deltaTime) {
    if (deltaTime == 0) return current;
    if (smoothTime == 0) return target;
    float angle = DegreesBetween(current, target);
    float step = Engine::SmoothDamp(0, angle, currentVelocity, smoothTime, maxSpeed, deltaTime);
    // Checking the angle avoids a division by zero, and the limit of 1 keeps slerp from passing
    // the target. A step of 9 for an angle of 90 covers a tenth of the way.
    return angle == 0 ? target : glm::slerp(current, target, std::min(1.0f, step / angle));
}

}  // namespace Orvo::Utils
