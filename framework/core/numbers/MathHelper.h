#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "engine/Time.h"
#include "engine/math/Vector.h"
#include "framework/core/numbers/MathExtensions.h"

namespace Orvo::Utils {

// Rounding with a configurable mode, clamping, and arithmetic that wraps around, such as angles in degrees.
namespace MathHelper {

using Vector3 = Engine::Vector3;
using Quaternion = Engine::Quaternion;

// Defines how numbers are rounded. Nearest rounds a number exactly between two integers to the even one. Designers' data contains the numeric
// values.
enum class RoundingMode { Floor = 0, Nearest = 1, Ceil = 2, None = 3 };

float Round(float value, RoundingMode mode = RoundingMode::Nearest);
double Round(double value, RoundingMode mode = RoundingMode::Nearest);
float Round(float value, int digits, RoundingMode mode = RoundingMode::Nearest);
double Round(double value, int digits, RoundingMode mode = RoundingMode::Nearest);

// Round to an integer with the given mode. The version for float limits the result to the range of int, and its mode None cuts off the fraction.
// The version for double throws if the result doesn't fit.
int RoundToInt(float value, RoundingMode mode = RoundingMode::Nearest);
int RoundToInt(double value, RoundingMode mode = RoundingMode::Nearest);
int MultiplyAndRound(int value, float byValue, RoundingMode mode = RoundingMode::Nearest);
// Rounds to the nearest integer. A number exactly between two integers is rounded to the even one. Throws if the result doesn't fit into an int.
int ToInt(double value);

int RoundToNearest(int i, int nearest);  // nearest must be a positive multiple of 10; only correct if i isn't negative
// Rounds to the given number of leading digits: 125,678 with two digits is 130,000. Numbers below 10 are rounded with the given mode.
double RoundToXLeadingDigits(double origValue, int leadingDigits, RoundingMode decimalDigitsRoundingMode);
int CountDigits(double number);  // counts only digits before the decimal point

template <class T>
constexpr T Limit(T value, std::type_identity_t<T> min, std::type_identity_t<T> max) {
    return Core::MathExtensions::Clamp(value, min, max);
}
inline float Saturate(float value) { return Limit(value, 0, 1); }
template <class T>
constexpr bool IsInRange(T i, std::type_identity_t<T> min, std::type_identity_t<T> max) {
    return Core::MathExtensions::InRange(i, min, max);
}
constexpr bool IsOutsideLimit(float value, float min, float max) { return value < min || value > max; }
inline bool Approximately(float a, float b, float epsilon = 1e-6f) { return std::abs(a - b) < epsilon; }
inline bool IsSignificantlyLarger(float a, float b, float significance = 1e-6f) { return a - b > significance; }
inline bool IsSignificantlySmaller(float a, float b, float significance = 1e-6f) { return a - b < -significance; }
float Average(std::span<const float> values);

// Returns x % m, which has the sign of x. If m is 0, returns x.
template <std::signed_integral T>
constexpr T Remainder(T x, std::type_identity_t<T> m) {
    return m == 0 ? x : m == -1 ? 0 : x % m;
}
// Returns x modulo m as a number from 0 to m - 1, for a positive m: -1 modulo 5 is 4.
template <std::signed_integral T>
constexpr T PositiveModulo(T x, std::type_identity_t<T> m) {
    T remainder = Remainder(x, m);
    return remainder < 0 ? remainder + m : remainder;
}
float PositiveModulo(float x, float m);

// Limits an angle in degrees to the range from min to max. If min is greater than max, the range contains 0: the range from 300 to 60 contains
// 350.
float LimitAngle(float value, float min, float max);
bool IsOutsideAngle(float value, float min, float max);
// Converts an arc tangent in degrees to [0, 360] and reverses the direction.
inline float Atan2Normalize(float value) { return value < 0 ? -value : 360 - value; }

// Returns a vector with the same direction and the length size. Returns zero if the length of the given vector is almost zero.
Vector3 SetVectorLength(const Vector3& vector, float size);
// Returns the point where the line meets the plane, or nullopt if the line is parallel to the plane. lineVec is the direction of the line and
// must have the length 1.
std::optional<Vector3> LinePlaneIntersection(const Vector3& linePoint, const Vector3& lineVec, const Vector3& planeNormal, const Vector3& planePoint);
Quaternion SmoothDampQuaternion(const Quaternion& current, const Quaternion& target, float& currentVelocity, float smoothTime,
                                float maxSpeed = std::numeric_limits<float>::infinity(), float deltaTime = static_cast<float>(Engine::Time::Delta()));

// Removes all elements that the filter rejects. Doesn't keep the order, since each gap is filled with the last element.
template <class T, class Filter>
void BatchListFilter(std::vector<T>& list, Filter filterMethod) {
    std::size_t count = list.size();
    for (std::size_t index = 0; index < count;) {
        if (std::invoke(filterMethod, list[index])) ++index;
        else if (--count != index) list[index] = std::move(list[count]);
    }
    list.erase(list.begin() + count, list.end());
}

}  // namespace MathHelper

}  // namespace Orvo::Utils
