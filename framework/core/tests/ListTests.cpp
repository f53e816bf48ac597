/*
 * Checks the list helpers for comparing, moving, shuffling and removing elements, with small lists
 * whose results can be worked out by hand. Shift and RemoveUnion change the list they are given,
 * while Shuffle returns a copy.
 */
#include <gmock/gmock.h>

#include "framework/core/collections/ListExtensions.h"

namespace Orvo::Utils {
namespace {

using testing::ElementsAre;
namespace Lists = ListExtensions;
using Numbers = std::vector<int>;

TEST(ListExtensions, ComparesTheDistinctElements) {
    EXPECT_TRUE(Lists::ListsEqual(Numbers{1, 1, 2}, Numbers{1, 2, 2}));
    EXPECT_TRUE(Lists::ListsEqual(Numbers{1, 2}, Numbers{2, 1}));
    // The distinct elements are the same here, but lists of different lengths are never equal.
    EXPECT_FALSE(Lists::ListsEqual(Numbers{1}, Numbers{1, 1}));
}

TEST(ListExtensions, ShiftMovesOneElement) {
    std::string letters = "abcde";
    std::vector<char> list(letters.begin(), letters.end());
    Lists::Shift(list, 4, 1);
    EXPECT_THAT(list, ElementsAre('a', 'e', 'b', 'c', 'd'));
    // The target index counts in the finished list: 'a' goes from 0 to 3, and 'e', 'b' and 'c'
    // move up.
    Lists::Shift(list, 0, 3);
    EXPECT_THAT(list, ElementsAre('e', 'b', 'c', 'a', 'd'));
    EXPECT_THROW(Lists::Shift(list, 0, 5), std::out_of_range);
}

TEST(ListExtensions, ShuffleReturnsAShuffledCopy) {
    Numbers numbers(50);
    for (int i = 0; i < 50; ++i) numbers[i] = i;
    Numbers shuffled = Lists::Shuffle(numbers);
    // Fails by chance in just one of 50! orders.
    EXPECT_NE(shuffled, numbers);
    EXPECT_THAT(shuffled, testing::UnorderedElementsAreArray(numbers));
}

TEST(ListExtensions, RemoveUnionRemovesEachGivenItem) {
    char letters[3];
    char *x = &letters[0], *y = &letters[1], *z = &letters[2];
    struct {
        std::vector<char*> list, toRemove, left;
        std::size_t removed;
    } cases[] = {
        {{x, y, x}, {x}, {y, x}, 1},
        {{x, y, x}, {x, y, z}, {}, 3},
        {{x, nullptr, y}, {y}, {x}, 2},
        {{x, nullptr}, {}, {x, nullptr}, 0},
    };
    // One given x removes just the first x. In the third case the null goes along with y, which
    // makes two, but with nothing to remove a null stays.
    for (auto& each : cases) {
        EXPECT_EQ(Lists::RemoveUnion(each.list, each.toRemove), each.removed);
        EXPECT_EQ(each.list, each.left);
    }
}

}  // namespace
}  // namespace Orvo::Utils
