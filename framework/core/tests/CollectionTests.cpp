/*
 * Tests the helpers for lists and parameters and the priority lists, mostly with small inputs
 * whose results can be checked by hand. The global operator new is replaced for the whole program
 * to count allocations, which lets one test prove that filtering needs no memory. Unit and Boss
 * serve as a base and a derived class for searches by type.
 */
#include <gmock/gmock.h>

#include <cstdlib>
#include <new>

#include "framework/core/collections/CollectionUtils.h"
#include "framework/core/collections/Params.h"
#include "framework/core/collections/PriorityList.h"

namespace {
// Never reset, so a test has to compare the values before and after the code that it measures.
int allocations = 0;
}

// Also counts what the standard containers allocate, as they use this operator by default. Throws
// like the operator it replaces, because callers don't check for null.
void* operator new(std::size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return std::malloc(size); }
// Memory from the operators above comes from malloc, so both forms of delete must release it with
// free.
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace Orvo::Core {
namespace {

using testing::ElementsAre;
using Lists = CollectionUtils;
using Numbers = std::vector<int>;

struct Unit : Engine::Tracked {
    explicit Unit(int health = 0) : health(health) {}
    int health;
};
struct Boss : Unit {
    using Unit::Unit;
};

TEST(CollectionUtils, SearchesStopAtTheFirstMatch) {
    Numbers numbers{1, 2, 3, 4};
    int asked = 0;
    auto isEven = [&](int number) { return ++asked, number % 2 == 0; };
    EXPECT_EQ(Lists::TryGetFirst(numbers, isEven), &numbers[1]);
    // The first search asks about 1 and 2. The search from the end asks only about 4, which makes
    // 3 calls in all; going through the list from the front would need more.
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(Lists::TryGetLast(numbers, isEven), &numbers[3]);
    EXPECT_EQ(asked, 3);
    EXPECT_EQ(Lists::TryGetFirst(numbers, [](int number) { return number > 4; }), nullptr);
    // For a temporary list the result is an optional value, because a pointer to an element would
    // dangle after the statement.
    EXPECT_EQ(Lists::TryGetFirst(Numbers()), std::nullopt);
    EXPECT_EQ(Lists::TryGetFirst(Numbers{7, 8}), 7) << "The element of a temporary list is returned by value";
    EXPECT_EQ(Lists::IndexOf(numbers, 3), 2);
    EXPECT_EQ(Lists::IndexOf(numbers, 5), -1);
}

TEST(CollectionUtils, FindsObjectsByTheirClass) {
    Unit unit(5);
    Boss weak(1), strong(9);
    std::vector<Engine::Ref<Unit>> units{nullptr, &unit, &weak, &strong};
    int asked = 0;
    EXPECT_EQ(Lists::TryGetFirstT<Boss>(units, [&](const Boss& boss) { return ++asked, boss.health > 5; }), &strong);
    // The condition is asked only for weak and strong. The null reference and the plain Unit are
    // passed over before it, as neither is a Boss.
    EXPECT_EQ(asked, 2);

    std::vector<Boss*> bosses;
    for (Boss* boss : Lists::Filter<Boss>(units)) bosses.push_back(boss);
    EXPECT_THAT(bosses, ElementsAre(&weak, &strong));
}

TEST(CollectionUtils, HandlesIndicesOutsideAList) {
    Numbers numbers{1, 2, 3}, none;
    EXPECT_EQ(Lists::TryGetAtIndex(numbers, -1), nullptr);
    EXPECT_EQ(Lists::TryGetAtIndex(numbers, 3), nullptr);
    EXPECT_EQ(*Lists::TryGetAtIndex(numbers, 2), 3);
    // Clamping turns -5 into index 0 and 100 into index 2. An empty list has no index to clamp to,
    // so it throws.
    EXPECT_EQ(Lists::GetClamp(numbers, -5), 1);
    EXPECT_EQ(Lists::GetClamp(numbers, 100), 3);
    EXPECT_THROW(Lists::GetClamp(none, 0), std::out_of_range);
}

TEST(CollectionUtils, ComparesPadsAndPairsLists) {
    EXPECT_TRUE(Lists::IsOrdered(Numbers{1, 1, 2}));
    EXPECT_FALSE(Lists::IsOrdered(Numbers{2, 1}));
    EXPECT_TRUE(Lists::IsOrdered(Numbers{2, 1}, std::greater<>()));

    std::vector<std::string> aba{"a", "b", "a"}, aab{"a", "a", "b"}, abb{"a", "b", "b"};
    EXPECT_TRUE(Lists::HasSameContentsAs(aba, aab));
    // Both lists have three elements and contain just a and b, so only counting the duplicates
    // tells them apart.
    EXPECT_FALSE(Lists::HasSameContentsAs(aab, abb));

    EXPECT_THAT(Lists::Pad(Numbers{1, 2}, 5), ElementsAre(1, 2, 0, 0, 0));
    EXPECT_THAT(Lists::Pad(Numbers{1, 2}, 1), ElementsAre(1, 2));
    auto pairs = Lists::Pack(Numbers{1, 2}, std::vector<char>{'x', 'y', 'z'});
    // The surplus z is dropped. The reverse case, a second list that is shorter than the first,
    // throws.
    EXPECT_THAT(pairs, ElementsAre(std::pair(1, 'x'), std::pair(2, 'y')));
    EXPECT_THAT(Lists::Unpack(pairs).second, ElementsAre('x', 'y'));
    EXPECT_THROW(Lists::Pack(Numbers{1, 2}, Numbers{1}), std::out_of_range);
}

TEST(CollectionUtils, FilteringAllocatesNoMemory) {
    Numbers numbers(1000, 1);
    numbers.back() = 2;
    std::vector<Engine::Ref<Unit>> units(1000);
    // Taken after the lists are built, so that only the searches below are measured.
    int before = allocations;

    long sum = 0;
    for (int number : Lists::Filter(numbers, [](int number) { return number > 1; })) sum += number;
    for (Boss* boss : Lists::Filter<Boss>(units)) sum += boss->health;
    sum += *Lists::TryGetFirst(std::views::reverse(numbers), [](int number) { return number == 1; });

    EXPECT_EQ(allocations, before);
    // The filter yields the single 2, the 1000 null references yield no Boss, and the search from
    // the back finds a 1 just before the 2. So 2 + 0 + 1 = 3 shows that the loops really ran.
    EXPECT_EQ(sum, 3);
}

TEST(Params, AreFoundByType) {
    Unit unit;
    auto boss = std::make_shared<Boss>();
    Params params{Engine::Ref<Unit>(), 5, "text", &unit, boss};
    // The list starts with a null reference to a Unit, which must be skipped in favour of the
    // later one.
    EXPECT_EQ(ParamsExtensions::TryGetParam<Unit>(params), &unit);
    EXPECT_EQ(ParamsExtensions::TryGetParam<Boss>(params), boss.get());
    EXPECT_EQ(*ParamsExtensions::TryGetParam<int>(params), 5);
    EXPECT_EQ(*ParamsExtensions::TryGetParam<std::string>(params), "text");
    EXPECT_EQ(ParamsExtensions::TryGetParam<float>(params), nullptr);
    // The exact search doesn't accept a Boss as a Unit, unlike the search by base class.
    EXPECT_EQ(ParamsExtensions::TryGetExactParam<Unit>(Params{boss}), nullptr);
    EXPECT_EQ(ParamsExtensions::Combine(params, Params{1.5f}).size(), 6);
}

}  // namespace
}  // namespace Orvo::Core

namespace Orvo::DataStructures {
namespace {

using testing::ElementsAre;

template <class List>
std::vector<int> PrioritiesOf(const List& list) {
    std::vector<int> priorities;
    for (const auto& item : list) {
        // Pointers to processors have a method for the priority, the value items a field. The
        // check at compile time lets one helper read both.
        if constexpr (requires { item->ItemPriority(); }) priorities.push_back(item->ItemPriority());
        else priorities.push_back(static_cast<int>(item.ItemPriority));
    }
    return priorities;
}

struct Processor : AIntPriorityItem {
    explicit Processor(int priority) : priority(priority) {}
    int ItemPriority() const override { return priority; }
    int priority;
};

TEST(PriorityList, SortsItemsByPriority) {
    IntPriorityListT<char> values(std::vector<IntPriorityItemT<char>>{{'a', 5}, {'b', 1}, {'c', 3}});
    EXPECT_THAT(PrioritiesOf(values), ElementsAre(1, 3, 5));

    Processor five(5), one(1), three(3);
    PriorityList<Processor*> processors(std::vector<Processor*>{&five, nullptr, &one, &three});
    // Processors are sorted from high to low, the value items above from low to high. The null
    // pointer must be gone, as PrioritiesOf would dereference it.
    EXPECT_THAT(PrioritiesOf(processors), ElementsAre(5, 3, 1));
    EXPECT_TRUE(processors.Remove(&three));
    EXPECT_FALSE(processors.Remove(&three));
    EXPECT_EQ(processors.RemoveAll([](Processor* processor) { return processor->priority > 2; }), 1);
    EXPECT_THAT(PrioritiesOf(processors), ElementsAre(1));

    FloatPriorityListT<char> floats;
    for (float priority : {2.0f, NAN, -1.0f}) floats.Add({'x', priority});
    // NaN is neither less nor greater than any number, so a plain comparison gives it no place.
    // The list has to put it first.
    EXPECT_TRUE(std::isnan(floats[0].ItemPriority));
    EXPECT_EQ(floats[1].ItemPriority, -1);
}

TEST(PriorityList, KeepsAFixedOrderOfItemsWithEqualPriority) {
    IntPriorityListT<char> list;
    for (char item : {'a', 'b', 'c', 'd'}) list.Add({item, 7});
    std::string order;
    for (const auto& each : list) order += each.Item;
    // A binary search that inserts at the first equal item it meets gives this order: b goes
    // before a, c before b, and d at the middle index 1, between c and b.
    EXPECT_EQ(order, "cdba");
}

// A list passes its memory on when it is destroyed, so each one needs its own scope. A capacity of
// 16 is reused and 100 replaces it, but 1000 is too large to be kept, which leaves the next list
// with 0. The 512 further down is still kept.
TEST(TempPriorityList, ReusesTheMemoryOfThePreviousList) {
    using List = TempPriorityList<IntPriorityItemT<int>>;
    // clang-format off
    { List list(16); }
    { EXPECT_EQ(List().Capacity(), 16); }
    { EXPECT_EQ(List(100).Capacity(), 100); }
    { List tooLarge(1000); }
    // clang-format on
    EXPECT_EQ(List().Capacity(), 0);
    {
        List atTheLimit(512);
    }
    List next;
    EXPECT_EQ(next.Capacity(), 512);
    EXPECT_TRUE(next.IsEmpty());
}

}  // namespace
}  // namespace Orvo::DataStructures
