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

// Rounding in a way that data can choose, clamps, and arithmetic that goes round: clocks, rings and angles in degrees.
class MathHelper {
public:
    using Vector3 = Engine::Vector3;
    using Quaternion = Engine::Quaternion;

    // Nearest takes halves to the even neighbour. The numbers stand in designers' data.
    enum class RoundingMode { Floor = 0, Nearest = 1, Ceil = 2, None = 3 };

    static float Round(float value, RoundingMode mode = RoundingMode::Nearest);
    static double Round(double value, RoundingMode mode = RoundingMode::Nearest);
    static float Round(float value, int digits, RoundingMode mode = RoundingMode::Nearest);
    static double Round(double value, int digits, RoundingMode mode = RoundingMode::Nearest);

    // A float that doesn't fit gives the nearest int that does, and None cuts its fraction off; a double goes through ToInt.
    static int RoundToInt(float value, RoundingMode mode = RoundingMode::Nearest);
    static int RoundToInt(double value, RoundingMode mode = RoundingMode::Nearest);
    static int MultiplyAndRound(int value, float byValue, RoundingMode mode = RoundingMode::Nearest);
    // The nearest int, halves to the even neighbour; throws when the value doesn't fit.
    static int ToInt(double value);

    static int RoundToNearest(int i, int nearest);  // a multiple of 10
    // 123,456 with two leading digits is 120,000. Numbers below 10 are rounded as the mode says.
    static double RoundToXLeadingDigits(double origValue, int leadingDigits, RoundingMode decimalDigitsRoundingMode);
    static int CountDigits(double number);  // before the decimal point

    static float Saturate(float value) { return Limit(value, 0, 1); }
    template <class T>
    static constexpr T Limit(T value, std::type_identity_t<T> min, std::type_identity_t<T> max) {
        return Core::MathExtensions::Clamp(value, min, max);
    }
    template <class T>
    static constexpr bool IsInRange(T i, std::type_identity_t<T> min, std::type_identity_t<T> max) {
        return Core::MathExtensions::InRange(i, min, max);
    }
    static constexpr bool IsOutsideLimit(float value, float min, float max) { return value < min || value > max; }
    static bool Approximately(float a, float b, float epsilon = 1e-6f) { return std::abs(a - b) < epsilon; }
    static bool IsSignificantlyLarger(float a, float b, float significance = 1e-6f) { return a - b > significance; }
    static bool IsSignificantlySmaller(float a, float b, float significance = 1e-6f) { return a - b < -significance; }
    static float Average(std::span<const float> values);

    // What a division leaves, with the sign of x; never fails: dividing by 0 leaves x.
    template <std::signed_integral T>
    static constexpr T Remainder(T x, std::type_identity_t<T> m) {
        return m == 0 ? x : m == -1 ? 0 : x % m;
    }
    // Below m and never negative, for a positive m: -1 of 5 is 4.
    template <std::signed_integral T>
    static constexpr T PositiveModulo(T x, std::type_identity_t<T> m) {
        T remainder = Remainder(x, m);
        return remainder < 0 ? remainder + m : remainder;
    }
    static float PositiveModulo(float x, float m);

    // A range whose minimum is the larger one goes through 0: from 300 to 60 holds 350.
    static float LimitAngle(float value, float min, float max);
    static bool IsOutsideAngle(float value, float min, float max);
    // From an arc tangent in degrees to [0, 360], turning the other way.
    static float Atan2Normalize(float value) { return value < 0 ? -value : 360 - value; }

    // Zero for a vector that has no length to speak of.
    static Vector3 SetVectorLength(const Vector3& vector, float size);
    // None for a line that runs beside the plane. The direction has the length 1.
    static std::optional<Vector3> LinePlaneIntersection(const Vector3& linePoint, const Vector3& lineVec, const Vector3& planeNormal,
                                                        const Vector3& planePoint);
    static Quaternion SmoothDampQuaternion(const Quaternion& current, const Quaternion& target, float& currentVelocity, float smoothTime,
                                           float maxSpeed = std::numeric_limits<float>::infinity(),
                                           float deltaTime = static_cast<float>(Engine::Time::Delta()));

    // Keeps what the filter accepts, without regard for the order: the last element fills each gap.
    template <class T, class Filter>
    static void BatchListFilter(std::vector<T>& list, Filter filterMethod) {
        std::size_t count = list.size();
        for (std::size_t index = 0; index < count;) {
            if (std::invoke(filterMethod, list[index])) ++index;
            else if (--count != index) list[index] = std::move(list[count]);
        }
        list.erase(list.begin() + count, list.end());
    }
};

}  // namespace Orvo::Utils
