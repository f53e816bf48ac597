/*
 * Checks the random generators behind IRandom against known sequences and edge cases. Fixed seeds
 * make the draws repeatable, so equal seeds must give equal values, and a generator with private
 * state must leave the global one alone.
 */
#include <gtest/gtest.h>

#include "engine/Log.h"
#include "framework/core/random/RandomXS.h"
#include "framework/core/random/StandaloneEngineRandom.h"
#include "framework/core/random/SystemRandom.h"

namespace Orvo::Utils {
namespace {

// One step of the state is x ^= x << 13, x ^= x >> 17, x ^= x << 5. From 1 this gives 8193, 8193
// and then 8193 ^ 262176 = 270369. A draw uses the state from before the step: 2647435461 / 2^32
// is about 0.616, so the fourth number below 10 is 6.
TEST(RandomXS, ReproducesTheSequenceOfASeed) {
    RandomXS random(1);
    std::vector<std::uint32_t> states;
    std::vector<int> below10;
    for (int i = 0; i < 4; ++i) {
        states.push_back(random.CurrentState());
        below10.push_back(random.NextInt(10));
    }
    EXPECT_EQ(states, (std::vector<std::uint32_t>{1, 270369, 67634689, 2647435461}));
    EXPECT_EQ(below10, (std::vector<int>{0, 0, 0, 6}));

    EXPECT_EQ(RandomXS(1).Next(), 0);
    EXPECT_EQ(RandomXS(1).NextUInt(), 0u);
    // A double takes two steps, from 1 over 270369 to 67634689. The value equals (2^20 + 270369) /
    // 2^52.
    RandomXS doubles(1);
    EXPECT_NEAR(doubles.NextDouble(), 2.9286e-10, 1e-14);
    EXPECT_EQ(doubles.CurrentState(), 67634689u);

    RandomXS usual;
    // Draws from a copy, so the sequence of the original still starts at its first state below.
    EXPECT_NEAR(RandomXS(usual).Next(), 0.4311875, 1e-7);
    for (bool expected : {true, true, false, false}) EXPECT_EQ(usual.NextBool(), expected);
}

// An empty range returns its lower bound; only a reversed one throws. The widest range spans 2^32
// - 1 values, more than an int can hold, and still excludes its end.
TEST(RandomXS, RejectsReversedRanges) {
    RandomXS random;
    EXPECT_EQ(random.NextInt(0), 0);
    EXPECT_EQ(random.NextInt(5, 5), 5);
    EXPECT_THROW(random.NextInt(-1), std::invalid_argument);
    EXPECT_THROW(random.NextInt(6, 5), std::invalid_argument);
    int wide = random.NextInt(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
    EXPECT_LT(wide, std::numeric_limits<int>::max());
}

// Zero would map to itself in every step. The checked factory replaces it silently, while the
// constructor and the setter log one entry each.
TEST(RandomXS, ReplacesAZeroSeed) {
    int warnings = 0;
    int listener = Engine::Log::AddListener([&](const Engine::LogEntry&) { ++warnings; });
    EXPECT_EQ(RandomXS::GetNewWithZeroCheck(0).CurrentState(), RandomXS::DefaultSeed);
    EXPECT_EQ(warnings, 0);
    RandomXS random(0);
    random.SetCurrentState(0);
    Engine::Log::RemoveListener(listener);
    EXPECT_EQ(warnings, 2);
    EXPECT_EQ(random.CurrentState(), RandomXS::DefaultSeed);
}

TEST(StandaloneEngineRandom, DoesNotChangeTheGlobalSequence) {
    EngineRandom global;
    auto drawn = [](IRandom& random) { return std::array{random.NextInt(1000), random.NextInt(1000), random.NextInt(1000)}; };
    EngineRandom::InitState(3);
    auto undisturbed = drawn(global);

    StandaloneEngineRandom first(7), second(7), unseeded;
    auto expected = drawn(first);
    // Seeds the global sequence again right before the loop, so its draws can be compared with the
    // undisturbed ones although private draws happen in between.
    EngineRandom::InitState(3);
    std::array<int, 3> globalDraws{}, privateDraws{};
    for (int i = 0; i < 3; ++i) {
        unseeded.NextBool();
        privateDraws[i] = second.NextInt(1000);
        globalDraws[i] = global.NextInt(1000);
    }
    EXPECT_EQ(globalDraws, undisturbed);
    EXPECT_EQ(privateDraws, expected);
}

TEST(SystemRandom, SharesTheGeneratorItWasGiven) {
    auto generator = std::make_shared<SystemRandom::Generator>(5);
    SystemRandom shared(generator), seeded(5);
    EXPECT_EQ(shared.NextInt(1000), seeded.NextInt(1000));
    // Drawing through the wrapper has advanced the caller's generator, so it no longer equals a
    // fresh one with the same seed.
    EXPECT_NE(*generator, SystemRandom::Generator(5));
    EXPECT_EQ(seeded.NextInt(4, 4), 4);
    EXPECT_THROW(seeded.NextInt(-1), std::invalid_argument);
}

}  // namespace
}  // namespace Orvo::Utils
