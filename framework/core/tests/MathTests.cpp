/*
 * Pins down the numeric edge cases of MathHelper and Operator: rounding, overflow, division by
 * zero, NaN and infinity. Float and double overloads often differ on purpose in these
 * expectations, so the literal suffixes matter and must not be changed casually. Most checks are
 * independent calls; only the smoothing test carries state from one call to the next.
 */
#include <gmock/gmock.h>

#include "framework/core/numbers/Operator.h"

namespace Orvo::Utils {
namespace {

using Mode = MathHelper::RoundingMode;
using testing::ElementsAre;

constexpr int Lowest = std::numeric_limits<int>::min(), Highest = std::numeric_limits<int>::max();
// None is NaN and unequal to itself, so results are tested with isnan. It is unrelated to
// Mode::None.
constexpr double None = std::numeric_limits<double>::quiet_NaN(), Infinity = std::numeric_limits<double>::infinity();

TEST(MathHelper, RoundsHalvesToTheEvenNeighbour) {
    struct {
        double value, rounded;
    } cases[] = {{2.5, 2}, {3.5, 4}, {-2.5, -2}, {-3.5, -4}, {2.4, 2}, {-2.6, -3}};
    for (auto& each : cases) {
        EXPECT_EQ(MathHelper::Round(each.value), each.rounded);
        EXPECT_EQ(MathHelper::Round(static_cast<float>(each.value)), each.rounded);
        EXPECT_EQ(MathHelper::RoundToInt(each.value), each.rounded);
    }
    // This is the largest float below 0.5, and adding 0.5 to it in float arithmetic already gives
    // 1. Round and RoundToInt differ for it.
    EXPECT_EQ(MathHelper::Round(0.49999997f), 1);
    EXPECT_EQ(MathHelper::RoundToInt(0.49999997f), 0);
    EXPECT_EQ(MathHelper::Round(1.005, 2, Mode::Floor), 1.0);
    // 1.25 at one digit is a half, 12.5 tenths, and goes to the even 12.
    EXPECT_EQ(MathHelper::Round(1.25f, 1), 1.2f);
    EXPECT_THROW(MathHelper::Round(1.0, static_cast<Mode>(4)), std::out_of_range);
}

TEST(MathHelper, ClampsLargeFloatsToIntAndThrowsForLargeDoubles) {
    // Mode::None cuts off the fraction of a float but rounds a double, with halves to even: 2.7f
    // gives 2 and 3.5 gives 4.
    EXPECT_EQ(MathHelper::RoundToInt(2.7f, Mode::None), 2);
    EXPECT_EQ(MathHelper::RoundToInt(-2.7f, Mode::None), -2);
    EXPECT_EQ(MathHelper::RoundToInt(2.5, Mode::None), 2);
    EXPECT_EQ(MathHelper::RoundToInt(3.5, Mode::None), 4);
    // Too large for an int: the float is clamped, the double throws.
    EXPECT_EQ(MathHelper::RoundToInt(3e9f, Mode::Floor), Highest);
    EXPECT_THROW(MathHelper::RoundToInt(3e9, Mode::Floor), std::overflow_error);

    // The range check follows the rounding. 2147483647.4 rounds down into range and -2147483648.5
    // goes to the even lowest int, while 2147483647.5 rounds up to 2147483648 and throws.
    EXPECT_EQ(MathHelper::ToInt(2147483647.4), Highest);
    EXPECT_EQ(MathHelper::ToInt(-2147483648.5), Lowest);
    for (double value : {2147483647.5, -2147483648.6, None, Infinity}) EXPECT_THROW(MathHelper::ToInt(value), std::overflow_error);
}

TEST(MathHelper, RoundsForDisplay) {
    struct {
        int value, nearest, rounded;
    } cases[] = {{14, 10, 10}, {15, 10, 20}, {-14, 10, 0}, {25, 50, 50}};
    for (auto& each : cases) EXPECT_EQ(MathHelper::RoundToNearest(each.value, each.nearest), each.rounded);
    for (int nearest : {5, 0, -10}) EXPECT_THROW(MathHelper::RoundToNearest(1, nearest), std::out_of_range);

    struct {
        double value;
        int digits;
        double rounded;
    } leading[] = {{123456, 2, 120000}, {125000, 2, 130000}, {9.75, 3, 9}, {55.5, 3, 56}, {-Infinity, 2, -Infinity}};
    for (auto& each : leading) EXPECT_EQ(MathHelper::RoundToXLeadingDigits(each.value, each.digits, Mode::Floor), each.rounded);

    // Counts digits before the decimal point and ignores the sign. Below 1 the count continues
    // downward, 0 for 0.5 and -1 for 0.05; zero and infinity give the lowest int.
    std::pair<double, int> counts[] = {{999, 3}, {1000, 4}, {-45.2, 2}, {0.5, 0}, {0.05, -1}, {0, Lowest}, {Infinity, Lowest}};
    for (auto& [number, digits] : counts) EXPECT_EQ(MathHelper::CountDigits(number), digits) << number;
}

TEST(MathHelper, WrapsValuesAndLimitsAngles) {
    // A negative remainder gets the modulus added once: -1 + 5 is 4, but with a negative modulus
    // -3 - 5 is -8. A zero modulus returns the value unchanged.
    EXPECT_EQ(MathHelper::PositiveModulo(-1, 5), 4);
    EXPECT_EQ(MathHelper::PositiveModulo(7, 0), 7);
    EXPECT_EQ(MathHelper::PositiveModulo(-3, -5), -8);
    // The plain remainder of these two overflows in C++, so it needs separate handling.
    EXPECT_EQ(MathHelper::PositiveModulo(Lowest, -1), 0);
    EXPECT_EQ(MathHelper::PositiveModulo(-1.0f, 5), 4);
    // For floats the result takes the sign of the modulus: 3 - 5 is -2.
    EXPECT_EQ(MathHelper::PositiveModulo(3.0f, -5), -2);

    // The allowed range runs from 300 through 0 to 60. 200 is 100 away from 300 and 140 from 60,
    // so it moves to 300.
    std::pair<float, float> limits[] = {{200, 300}, {100, 60}, {350, 350}, {60, 60}};
    for (auto& [angle, limited] : limits) EXPECT_EQ(MathHelper::LimitAngle(angle, 300, 60), limited);
    EXPECT_TRUE(MathHelper::IsOutsideAngle(60, 300, 60));
    EXPECT_FALSE(MathHelper::IsOutsideAngle(60, 0, 60));
    EXPECT_TRUE(MathHelper::IsOutsideAngle(60, 60, 60));
}

TEST(MathHelper, BatchListFilterFillsGapsFromTheEnd) {
    std::vector<int> list{1, 2, 3, 4, 5, 6};
    MathHelper::BatchListFilter(list, [](int number) { return number % 2 == 0; });
    // Order is not kept. 1 is replaced by the last element, 6; for 3 the 5 at the end is rejected
    // as well, so 4 moves in.
    EXPECT_THAT(list, ElementsAre(6, 2, 4));
}

TEST(MathHelper, FindsWhereALineIntersectsAPlane) {
    // From height 5 straight down to the plane at height 2. A direction parallel to the plane
    // gives no point.
    auto meeting = MathHelper::LinePlaneIntersection({1, 5, 2}, {0, -1, 0}, {0, 1, 0}, {0, 2, 0});
    ASSERT_TRUE(meeting);
    EXPECT_EQ(*meeting, Engine::Vector3(1, 2, 2));
    EXPECT_FALSE(MathHelper::LinePlaneIntersection({1, 5, 2}, {1, 0, 0}, {0, 1, 0}, {0, 2, 0}));
    // A vector this short has no usable direction and becomes zero instead of being stretched.
    EXPECT_EQ(MathHelper::SetVectorLength({0, 0, 1e-6f}, 5), Engine::Vector3(0));
}

TEST(MathHelper, SmoothDampQuaternionReachesItsTarget) {
    Engine::Quaternion at(1, 0, 0, 0), target = glm::angleAxis(glm::radians(170.0f), Engine::Vector3(0, 1, 0));
    float velocity = 0;
    // No elapsed time means no movement, and no smoothing time means an immediate arrival.
    EXPECT_EQ(MathHelper::SmoothDampQuaternion(at, target, velocity, 0.2f, 1000, 0), at);
    EXPECT_EQ(MathHelper::SmoothDampQuaternion(at, target, velocity, 0, 1000, 0.1f), target);
    // velocity is updated by each call and must be passed on. 120 frames are 2 seconds, ten times
    // the smoothing time.
    for (int frame = 0; frame < 120; ++frame) at = MathHelper::SmoothDampQuaternion(at, target, velocity, 0.2f, 1000, 1 / 60.0f);
    // A quaternion and its negative are the same rotation, hence the absolute value.
    EXPECT_NEAR(std::abs(glm::dot(at, target)), 1, 1e-5);
}

TEST(Operator, IntsWrapAndCanBeDividedByZero) {
    EXPECT_EQ(Operator::Add(Highest, 1), Lowest);
    EXPECT_EQ(Operator::Divide(7, 0), 0);
    EXPECT_EQ(Operator::Divide(Lowest, -1), Lowest);
    EXPECT_EQ(Operator::Mod(7, 0), 7);
    EXPECT_EQ(Operator::Mod(Lowest, -1), 0);
    // The int passes through a float, which cannot hold 2^24 + 1. Floor returns ints unchanged.
    EXPECT_EQ(Operator::Round(16'777'217), 16'777'216);
    EXPECT_EQ(Operator::Floor(Highest), Highest);
}

TEST(Operator, MultipliesIntsByFractionsWithRounding) {
    // 1.5 and 2.5 both round to the even 2.
    EXPECT_EQ(Operator::Multiply(3, 0.5f), 2);
    EXPECT_EQ(Operator::Multiply(5, 0.5), 2);
    EXPECT_THROW(Operator::Multiply(Highest, 2.0), std::overflow_error);
    EXPECT_EQ(Operator::Multiply(7, 0.5f, Mode::None), 3);
    EXPECT_EQ(Operator::Multiply(7, 0.5, Mode::None), 4);
    EXPECT_EQ(Operator::Multiply(5, 0.5, Mode::Ceil), 3);
    EXPECT_EQ(Operator::Multiply(5, 0.5, Mode::Floor), 2);
    EXPECT_EQ(Operator::Multiply(2.5, 1, Mode::Nearest), 2.0);
    EXPECT_THROW(Operator::Multiply(1e10, 1.0, Mode::Nearest), std::overflow_error);
    // The product is clamped to the highest int, which as a float is 2147483648. The double
    // version throws instead.
    EXPECT_EQ(Operator::Multiply(1e10f, 1.0f, Mode::Nearest), 2147483648.0f);
    EXPECT_EQ(Operator::FromDouble<int>(3.5), 4);
}

TEST(Operator, ComparesNaNAndInfinity) {
    // For doubles NaN wins on either side, whereas the float version skips it.
    EXPECT_TRUE(std::isnan(Operator::Min(None, 1.0)));
    EXPECT_TRUE(std::isnan(Operator::Max(1.0, None)));
    EXPECT_EQ(Operator::Min(static_cast<float>(None), 1.0f), 1.0f);
    EXPECT_EQ(Operator::Min<int>(std::span<const int>()), 0);
    // In CompareTo NaN sorts below numbers and equals itself, which gives sorting a consistent
    // order.
    EXPECT_EQ(Operator::CompareTo(None, 0.0), -1);
    EXPECT_EQ(Operator::CompareTo(0.0, None), 1);
    EXPECT_EQ(Operator::CompareTo(None, None), 0);
    EXPECT_TRUE(Operator::Equals(0.0, -0.0));
    EXPECT_FALSE(Operator::Equals(Infinity, Infinity));
}

}  // namespace
}  // namespace Orvo::Utils
