/*
 * Checks number functions at their limits: Truncate for values that an int can't hold, and
 * SmoothDamp over many frames, where each call continues from the position and velocity of the one
 * before.
 */
#include <gtest/gtest.h>

#include "engine/math/SmoothDamp.h"
#include "engine/math/Truncate.h"

namespace Engine {
namespace {

constexpr double Infinity = std::numeric_limits<double>::infinity();

TEST(Truncate, HasADefinedResultForOverflowInfinityAndNaN) {
    constexpr int lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
    // 2147483647.9 still truncates to the highest int and 3e9 is clamped to it, but positive
    // infinity gives the lowest.
    struct {
        double value;
        int whole;
    } cases[] = {{2.9, 2},       {-2.9, -2},         {2147483647.9, highest}, {3e9, highest},
                 {-3e9, lowest}, {Infinity, lowest}, {-Infinity, lowest},     {std::nan(""), 0}};
    for (auto& each : cases) EXPECT_EQ(Truncate<int>(each.value), each.whole) << each.value;
    // This is 2^63, one more than the highest value, which a double can't represent exactly. The
    // lowest, -2^63, can be.
    EXPECT_EQ(Truncate<std::int64_t>(9223372036854775808.0), std::numeric_limits<std::int64_t>::max());
    EXPECT_EQ(Truncate<std::int64_t>(-9223372036854775808.0), std::numeric_limits<std::int64_t>::min());
}

TEST(SmoothDamp, ReachesTheTargetWithoutOvershoot) {
    float at = 0, velocity = 0;
    for (int frame = 0; frame < 120; ++frame) {
        float next = SmoothDamp(at, 10, velocity, 0.3f, Infinity, 1 / 60.0f);
        EXPECT_GE(next, at);
        EXPECT_LE(next, 10);
        at = next;
    }
    EXPECT_NEAR(at, 10, 0.01);
}

TEST(SmoothDamp, RespectsTheSpeedLimitInEveryDirection) {
    Vector3 at(0), velocity(0);
    for (int frame = 0; frame < 60; ++frame) {
        Vector3 next = SmoothDamp(at, {300, 0, 400}, velocity, 0.3f, 5, 1 / 60.0f);
        // At 5 units per second a frame of 1/60 second allows about 0.083 units, plus a little for
        // rounding.
        EXPECT_LE(glm::length(next - at), 5 / 60.0f + 1e-4);
        at = next;
    }
    // 300 / 400 is 0.75. Limiting each axis separately would change this direction.
    EXPECT_NEAR(at.x / at.z, 0.75, 1e-3);
    EXPECT_GT(glm::length(at), 4);
}

}  // namespace
}  // namespace Engine
