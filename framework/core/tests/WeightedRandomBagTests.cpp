/*
 * Checks weighted drawing with scripted random numbers, so that each draw has a known result. A
 * draw is multiplied by the total weight, and the first item whose running sum reaches the product
 * is taken. The tests cover zero and negative weights, removal, mismatched input and filling from
 * records.
 */
#include <gmock/gmock.h>

#include "framework/core/random/WeightedRandomBag.h"
#include "framework/core/tests/ScriptedRandom.h"

namespace Orvo::Utils {
namespace {

using Bag = WeightedRandomBag<std::string>;
using testing::ElementsAre;

// Names the entries a, b, c and so on by their index. The script holds one number per draw, and
// the check at the end proves that all were consumed.
std::vector<std::string> Draw(std::initializer_list<float> weights, std::vector<float> draws) {
    auto random = std::make_shared<ScriptedRandom>(draws);
    Bag bag(random);
    for (float weight : weights) bag.AddEntry(std::string(1, static_cast<char>('a' + bag.Count())), weight);
    std::vector<std::string> drawn;
    for (std::size_t i = 0; i < draws.size(); ++i) drawn.push_back(bag.GetRandom());
    EXPECT_TRUE(random->IsUsedUp());
    return drawn;
}

TEST(WeightedRandomBag, DrawsItemsByWeight) {
    EXPECT_THAT(Draw({0, 5}, {0, 0.001f, 1}), ElementsAre("a", "b", "b"));
    // The total is 4: 0.25 gives 1, which a's sum still reaches, and 0.2501 gives 1.0004, which
    // needs b.
    EXPECT_THAT(Draw({1, 3}, {0.25f, 0.2501f}), ElementsAre("a", "b"));
    EXPECT_THAT(Draw({0, 0, 0}, {0, 0.5f, 1}), ElementsAre("a", "a", "a"));
    EXPECT_THAT(Draw({1, 2, 0}, {1}), ElementsAre("b"));
    // Negative weights count in the sums, which run 4, 1, 2, 8. 0.5 gives 4 and stays with a; 0.51
    // gives 4.08, which only d reaches.
    EXPECT_THAT(Draw({4, -3, 1, 6}, {0, 0.5f, 0.51f, 1}), ElementsAre("a", "a", "d", "d"));
    EXPECT_THAT(Draw({}, {0.5f}), ElementsAre(""));
}

TEST(WeightedRandomBag, RemovesTheWeightOfRemovedItems) {
    auto random = std::make_shared<ScriptedRandom>(std::vector<float>{0.5f, 0.25f, 0.26f});
    Bag bag(random);
    bag.AddRange(std::vector<std::string>{"a", "b", "c"}, std::vector<float>{1, 2, 3});
    EXPECT_EQ(bag.TryGetRandomAndRemove(), "b");
    EXPECT_EQ(bag.Count(), 2);
    // Without b the total falls from 6 to 4, so 0.25 gives 1 and still hits a.
    EXPECT_EQ(*bag.TryGetRandom(), "a");
    EXPECT_EQ(*bag.TryGetRandom(), "c");

    // Now there are two entries named a, and each removal takes one.
    bag.AddEntry("a", 1);
    EXPECT_TRUE(bag.TryRemoveEntry("a"));
    EXPECT_TRUE(bag.TryRemoveEntry("a"));
    EXPECT_FALSE(bag.TryRemoveEntry("a"));
    bag.Clear();
    random->draws.push_back(0.5f);
    EXPECT_EQ(bag.TryGetRandomAndRemove(), std::nullopt);
}

TEST(WeightedRandomBag, RejectsItemsWithoutAWeight) {
    Bag bag;
    EXPECT_THROW(bag.AddRange(std::vector<std::string>{"a", "b"}, std::vector<float>{1}), std::invalid_argument);
    // The lengths are compared before anything is added, so the bag stays empty.
    EXPECT_EQ(bag.Count(), 0);
}

TEST(WeightedRandomBag, CanBeFilledFromRecords) {
    struct Record {
        int value;
        float weight;
    };
    Record low{1, 100}, high{2, 1}, higher{3, 1};
    std::vector<Record*> records{&low, nullptr, &high, &higher};
    auto random = std::make_shared<ScriptedRandom>(std::vector<float>{0.5f, 1});
    // The null record is skipped and low fails the filter, so its weight of 100 doesn't count. The
    // total is 2.
    auto bag = WeightedRandomBag<int>::GenerateFrom(records, &Record::value, &Record::weight, [](int value) { return value > 1; }, random);
    EXPECT_EQ(bag.Count(), 2);
    EXPECT_EQ(bag.GetRandom(), 2);
    EXPECT_EQ(bag.GetRandom(), 3);
}

}  // namespace
}  // namespace Orvo::Utils
