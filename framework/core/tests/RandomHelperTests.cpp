/*
 * Checks the random helpers in two ways. Where the exact choice matters, a ScriptedRandom hands
 * out listed fractions in order and records the bounds it was asked for, so a result can be worked
 * out by hand. Where only the outcome as a whole matters, the engine's generator is seeded and
 * sums, means or sets are compared. Some tests replace or seed global generators, so the scripted
 * one has to be removed again before the seeded part runs.
 */
#include <gmock/gmock.h>

#include <numeric>

#include "engine/math/Random.h"
#include "framework/core/random/EngineRandom.h"
#include "framework/core/random/RandomDistribution.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/tests/ScriptedRandom.h"

namespace Orvo::Utils {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
using Numbers = std::vector<int>;

TEST(RandomHelper, PicksARandomItemOrADefaultIfEmpty) {
    ScriptedRandom random({0.5f, 0.9f, 0});
    Numbers list{1, 2, 3, 4}, empty;
    EXPECT_EQ(RandomHelper::RandomItem(list, &random), 3);
    EXPECT_EQ(RandomHelper::RandomItem(list | std::views::filter([](int i) { return i > 1; }), &random), 4);
    EXPECT_EQ(RandomHelper::RandomItem(empty, &random), 0);
    EXPECT_EQ(RandomHelper::TryPopRandomItem(empty, &random), std::nullopt);
    EXPECT_EQ(RandomHelper::TryPopRandomItem(list, &random), 1);
    EXPECT_THAT(list, ElementsAre(2, 3, 4));
    EXPECT_THAT(random.bounds, ElementsAre(4, 3, 4));
}

// The first draw, 0 of 3, swaps "a" with the last item. The second, 0.5 * 2 = 1, swaps "b" with
// itself. The one item left needs no draw.
TEST(RandomHelper, ShufflesFromTheEnd) {
    ScriptedRandom random({0, 0.5f});
    std::vector<std::string> list{"a", "b", "c"};
    RandomHelper::Shuffle(list, &random);
    EXPECT_THAT(list, ElementsAre("c", "b", "a"));
    EXPECT_THAT(random.bounds, ElementsAre(3, 2));
}

TEST(RandomHelper, EnumeratesEachItemOnceInANewOrderEachTime) {
    Engine::Random::Seed(1);
    Numbers list(40);
    std::iota(list.begin(), list.end(), 0);
    // Each walk over this range draws a new order. With 40 items, two equal orders by chance are
    // practically impossible.
    auto inRandomOrder = RandomHelper::RandomItemEnumerate(list);
    Numbers first, second;
    for (int& item : inRandomOrder) first.push_back(item);
    for (int item : inRandomOrder) second.push_back(item);
    EXPECT_THAT(first, testing::UnorderedElementsAreArray(list));
    EXPECT_THAT(second, testing::UnorderedElementsAreArray(list));
    EXPECT_NE(first, second);

    RandomIndexEnumerator indices(3);
    // Reset runs after each pass, so the second starts afresh. Current is read only after MoveNext
    // has returned true.
    for (int pass = 0; pass < 2; ++pass, indices.Reset()) {
        Numbers drawn;
        while (indices.MoveNext()) drawn.push_back(indices.Current());
        EXPECT_THAT(drawn, UnorderedElementsAre(0, 1, 2));
    }
    EXPECT_FALSE(RandomIndexEnumerator(0).MoveNext());
}

TEST(RandomHelper, RandomItemsAreChosenWithinTheIndexRange) {
    Numbers list{0, 1, 2, 3, 4, 5};
    // The end of the range is excluded, so three items from 2 to 5 leave just one possible set.
    // Asking for more items than there are, or for a range beyond the list, throws.
    EXPECT_THAT(RandomHelper::RandomItems(list, 3, 2, 5), UnorderedElementsAre(2, 3, 4));
    EXPECT_THAT(RandomHelper::RandomItems(list, 0), IsEmpty());
    EXPECT_THROW(RandomHelper::RandomItems(list, 7), std::invalid_argument);
    EXPECT_THROW(RandomHelper::RandomItems(list, -1), std::invalid_argument);
    EXPECT_THROW(RandomHelper::RandomItems(list, 1, 4, 8), std::invalid_argument);
}

TEST(RandomHelper, PicksByWeight) {
    struct {
        std::vector<float> weights;
        float draw;
        int index;
    } cases[] = {{{1, 3}, 0.2499f, 0}, {{1, 3}, 0.25f, 1}, {{0, 0, 0}, 0.5f, 2}, {{1, 0, 1}, 0.5f, 2},
                 {{1, 1}, 1, 1},       {{1, 0}, 1, 0},     {{}, 0.5f, -1}};
    for (auto& each : cases) {
        ScriptedRandom random({each.draw});
        EXPECT_EQ(RandomHelper::RandomWeighted(each.weights, &random), each.index);
        // Even the empty list uses up its draw.
        EXPECT_TRUE(random.IsUsedUp());
    }

    struct Item {
        float weight;
        float Weight() const { return weight; }
    };
    std::vector<Item> items{{1}, {0}, {3}}, none;
    // The weights sum to 4: 0.2 * 4 = 0.8 is below 1 and picks the first item, while 0.25 * 4 = 1
    // passes it, skips the one without weight and picks the last.
    ScriptedRandom random({0.2f, 0.25f, 1});
    EXPECT_EQ(RandomHelper::RandomWeightedIndex(items, {}, &random), 0);
    EXPECT_EQ(RandomHelper::RandomWeightedItem(items, &Item::weight, &random).weight, 3);
    EXPECT_EQ(RandomHelper::RandomWeightedIndex(std::vector{&items[0], &items[1]}, {}, &random), 0) << "The other has no weight";
    // Unlike RandomWeighted, the index for an empty list is 0 here, and the item is a default one.
    EXPECT_EQ(RandomHelper::RandomWeightedIndex(none), 0);
    EXPECT_EQ(RandomHelper::RandomWeightedItem(none).weight, 0);
}

TEST(RandomHelper, AdaptiveSamplingKeepsCloseToTheWeights) {
    // After slot 0 was drawn, the weights are 1 : 2 : 2.
    for (auto& [draw, counts] : {std::pair(0.19f, Numbers{2, 0, 0}), std::pair(0.21f, Numbers{1, 1, 0})}) {
        // The first draw, 0, picks slot 0. Slot 0 then holds 1 / 5 of the weight, so 0.19 picks it
        // again and 0.21 goes to slot 1.
        RandomHelper::SetGlobalRng(std::make_shared<ScriptedRandom>(std::vector<float>{0, draw}));
        EXPECT_EQ(RandomHelper::RandomAdaptiveUniformSampling(3, 2), counts);
    }
    // Removes the scripted generator, so the draws below come from the engine's seeded one.
    RandomHelper::SetGlobalRng(nullptr);

    Engine::Random::Seed(5);
    // 400 draws at 1 : 1 : 2 should give 100, 100 and 200. Independent draws would have a standard
    // deviation of about 9 to 10 here, so a tolerance of 5 tests the correction.
    std::vector<float> weights{1, 1, 2};
    Numbers counts = RandomHelper::RandomAdaptiveWeightedSampling(weights, 400, 5);
    EXPECT_EQ(std::accumulate(counts.begin(), counts.end(), 0), 400);
    EXPECT_NEAR(counts[0], 100, 5);
    EXPECT_NEAR(counts[2], 200, 5);
    EXPECT_THROW(RandomHelper::RandomAdaptiveUniformSampling(0, 1), std::invalid_argument);
    EXPECT_THROW(RandomHelper::RandomAdaptiveWeightedSampling({}, 1), std::invalid_argument);

    // The weights are asked for again with the counts so far. This function favours the slot that
    // is behind, so 10 draws end at 5 each.
    auto alternate = [](std::span<const int> counts) { return counts[0] > counts[1] ? std::vector<float>{0, 1} : std::vector<float>{1, 0}; };
    EXPECT_THAT(RandomHelper::RandomAdaptiveDynamicWeightedSampling(2, alternate, 10), ElementsAre(5, 5));
    auto zeros = [](std::span<const int>) { return std::vector<float>(2); };
    EXPECT_THAT(RandomHelper::RandomAdaptiveDynamicWeightedSampling(2, zeros, 10, 1, true), Each(0));

    ScriptedRandom unused;
    // No slot has any weight, so the result is -1 and not the last index as with RandomWeighted.
    EXPECT_EQ(RandomHelper::RandomAdaptiveWeighted(unused, std::vector<float>{0, 0}, Numbers{1, 1}), -1);
}

TEST(RandomHelper, RandomValueDistributionAddsUpToTheAmount) {
    // Five equal draws would give each part 0.6 of the amount 3, and the whole units end up in the
    // first three parts. Draws that are all zero give equal parts.
    ScriptedRandom nearlyEqual({0.5f, 0.5f, 0.5f, 0.5f, 0.5f}), zeros({0, 0, 0});
    EXPECT_THAT(RandomHelper::RandomValueDistribution(3, 5, &nearlyEqual), ElementsAre(1, 1, 1, 0, 0));
    EXPECT_THAT(RandomHelper::RandomValueDistribution(9, 3, &zeros), ElementsAre(3, 3, 3));
    EXPECT_THAT(RandomHelper::RandomValueDistribution(10, 1), ElementsAre(10));
    for (int amount : {1, 7, 1000, std::numeric_limits<int>::max()}) {
        Numbers parts = RandomHelper::RandomValueDistribution(amount, 6);
        // Adds up in 64 bits, because the sum for the largest int could otherwise overflow and
        // hide a wrong total.
        EXPECT_EQ(std::accumulate(parts.begin(), parts.end(), std::int64_t{0}), amount);
        EXPECT_THAT(parts, Each(testing::Ge(0)));
    }
}

TEST(RandomHelper, RandomSortedNumbersAreUnique) {
    // The dense case picks 3 of 5 and takes exactly three draws, though 0 comes twice. The sparse
    // case picks 2 of 10: 0.9 gives 9, the second 0.9 gives 9 again and is drawn anew, and 0.1
    // gives 1.
    ScriptedRandom unused, dense({0.5f, 0, 0}), sparse({0.9f, 0.9f, 0.1f});
    EXPECT_THAT(RandomHelper::RandomSortedUniqueRangedArray(5, 0, 5, &unused), ElementsAre(0, 1, 2, 3, 4));
    EXPECT_THAT(RandomHelper::RandomSortedUniqueRangedArray(0, 0, 10, &unused), IsEmpty());
    EXPECT_THAT(RandomHelper::RandomSortedUniqueRangedArray(3, 0, 5, &dense), ElementsAre(0, 1, 2));
    EXPECT_THAT(RandomHelper::RandomSortedUniqueRangedArray(2, 0, 10, &sparse), ElementsAre(1, 9));
    EXPECT_TRUE(dense.IsUsedUp() && sparse.IsUsedUp());
}

// The logarithm of 0 is infinite, so zeros are passed over. The remaining 0.5 and 0.25 give
// sqrt(-2 ln 0.5) * sin(pi / 2), about 1.177, and so 10 + 2 * 1.177 = 12.355.
TEST(RandomHelper, GaussianIsFiniteEvenIfTheDrawIsZero) {
    ScriptedRandom random({0, 0, 0.5f, 0.25f});
    EXPECT_NEAR(RandomHelper::NextGaussian(random, 10, 2), 10 + 2 * std::sqrt(2 * std::log(2)), 1e-5);
    EXPECT_TRUE(random.IsUsedUp());
    EXPECT_NEAR(glm::length(RandomHelper::NextSphericalRandom()), 1, 1e-6);
}

TEST(RandomHelper, RandomRangeExcludesItsEnd) {
    for (int i = 0; i < 100; ++i) {
        EXPECT_THAT(RandomHelper::RandomRange(-1, 1), testing::AllOf(testing::Ge(-1), testing::Lt(1)));
        // The range holds a single value beyond 32 bits, so a cut to int would show at once.
        EXPECT_EQ(RandomHelper::RandomRange(std::int64_t{5'000'000'000}, std::int64_t{5'000'000'001}), 5'000'000'000);
    }
    EXPECT_THROW(RandomHelper::RandomRange(1, 0), std::invalid_argument);
}

// The means are given for the range 0 to 1 and scaled to 10 to 20, so 1 / 3 becomes 13.33. For the
// uniform case the mean of 20000 draws has a standard error of about 0.02, well within the
// tolerance of 0.1.
TEST(RandomDistribution, HasTheExpectedMean) {
    Engine::Random::Seed(2);
    std::pair<RandomDistribution, double> cases[] = {
        {RandomDistribution::Uniform, 0.5},           {RandomDistribution::Normal60, 0.5},          {RandomDistribution::Normal99, 0.5},
        {RandomDistribution::LinearLeft50, 5 / 12.0}, {RandomDistribution::LinearLeft100, 1 / 3.0}, {RandomDistribution::LinearRight100, 2 / 3.0},
        {RandomDistribution::ExpoLeft2, 0.25},        {RandomDistribution::ExpoRight2, 0.75},       {RandomDistribution::ExpoRight5, 6 / 7.0},
    };
    constexpr int drawCount = 20000;
    for (auto& [distribution, mean] : cases) {
        double sum = 0;
        for (int i = 0; i < drawCount; ++i) {
            float value = RandomDistributionExtensions::Evaluate(distribution, 10, 20);
            ASSERT_TRUE(value >= 10 && value <= 20);
            sum += value;
        }
        EXPECT_NEAR(sum / drawCount, 10 + 10 * mean, 0.1) << static_cast<int>(distribution);
    }
    EXPECT_THROW(RandomDistributionExtensions::Evaluate(static_cast<RandomDistribution>(13), 0, 1), std::out_of_range);
}

}  // namespace
}  // namespace Orvo::Utils
