/*
 * Checks that the shared random generator repeats its numbers from a seed or a saved state and
 * keeps them within range, with each test seeding it first so that its draws are the same on every
 * run.
 */
#include <gtest/gtest.h>

#include <limits>

#include "engine/math/Random.h"

namespace Engine {
namespace {

TEST(RandomTest, SeedAndSavedStateRepeatTheSequence) {
    auto draw = [] { return std::array{Random::Range(0, 1000), Random::Range(0, 1000), Random::Range(0, 1000)}; };
    Random::Seed(7);
    auto first = draw();
    Random::State state = Random::GetState();
    auto second = draw();
    Random::SetState(state);
    EXPECT_EQ(draw(), second);
    Random::Seed(7);
    EXPECT_EQ(draw(), first);
    Random::Seed(8);
    EXPECT_NE(draw(), first);
}

TEST(RandomTest, ValuesStayWithinTheirRange) {
    Random::Seed(1);
    constexpr int lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
    std::array<int, 3> hits{};
    bool negative = false, positive = false;
    for (int i = 0; i < 3000; ++i) {
        ++hits.at(Random::Range(-1, 2) + 1);
        // This span is wider than an int can hold, so computing end - start as an int would
        // overflow.
        int wide = Random::Range(lowest, highest);
        (wide < 0 ? negative : positive) = true;
        // The start is included and the end isn't, also when counting down: 3 and 2 can come, but
        // not 1.
        int reversed = Random::Range(3, 1);
        EXPECT_TRUE(reversed == 3 || reversed == 2);
        float value = Random::Range(2.0f, 2.5f);
        EXPECT_TRUE(value >= 2.0f && value <= 2.5f);
        EXPECT_NEAR(glm::length(Random::OnUnitSphere()), 1, 1e-5);
        EXPECT_LE(glm::length(Random::InsideUnitCircle()), 1.0f);
    }
    // 3000 draws over three values give about 1000 each, with a standard deviation near 26.
    for (int count : hits) EXPECT_NEAR(count, 1000, 150);
    EXPECT_TRUE(negative && positive);
    EXPECT_EQ(Random::Range(5, 5), 5);
    EXPECT_EQ(Random::Range(0.3f, 0.3f), 0.3f);
}

}  // namespace
}  // namespace Engine
