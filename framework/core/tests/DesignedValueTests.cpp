/*
 * Checks values that are set up in data: functions of x, lists of ranges, amounts per level,
 * fields with a switch and ordered dictionaries. One shared serializer reads most of them from
 * JSON literals, so field names and defaults are tested together with the calculations. Some tests
 * also write the value again to check the saved form.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/json/JsonSerializer.h"
#include "engine/objects/DataSheet.h"
#include "framework/core/collections/SerializableDictionary.h"
#include "framework/core/definitions/ToggleableField.h"
#include "framework/core/numbers/AFunction.h"
#include "framework/core/numbers/AIncrementalValue.h"

namespace Entities::Utils {
namespace {

using namespace Orvo::Utils;
using Function = std::unique_ptr<AFunction>;

const Engine::JsonSerializer saves;

TEST(AFunction, IsCreatedFromData) {
    // XShift is added to x first: with a 2, b 3, c 4 and XShift 1, x = 1 gives 2 * 4 + 3 * 2 + 4 =
    // 18. Shift of the power function is added to the result: 2 * sqrt(9) + 1 = 7.
    struct Case {
        std::string_view json;
        // The continuous function joins its segments: x = 8 gives 10 + 5 * 2 + 3 * 1 = 23, and x =
        // -2 follows the first slope backwards to 6. The other piecewise function gives 0 in a
        // range without a function, and past the last end it keeps using the last one.
        std::vector<std::pair<float, float>> values;
    } cases[] = {
        {R"({"$type":"LinearFunction","Increment":2,"YShift":1})", {{3, 7}}},
        {R"({"$type":"QuadraticFunction"})", {{-3, 9}}},
        {R"({"$type":"QuadraticFunction","a":2,"b":3,"c":4,"XShift":1})", {{1, 18}}},
        {R"({"$type":"PowerFunction","Power":0.5,"Multiplier":2,"Shift":1})", {{9, 7}}},
        {R"({"$type":"PiecewiseContinuousLinearFunction","YShift":10,"Segments":[{"FromValue":0,"Increment":2},{"FromValue":5,"Increment":1}]})",
         {{-2, 6}, {3, 16}, {5, 20}, {8, 23}}},
        {R"({"$type":"PiecewiseContinuousLinearFunction","YShift":10})", {{5, 10}}},
        {R"({"$type":"PiecewiseFunction","Functions":[{"to":5,"Function":{"$type":"LinearFunction","YShift":1}},{"to":7},)"
         R"({"to":9,"Function":{"$type":"LinearFunction","Increment":1}}]})",
         {{5, 1}, {6, 0}, {8, 8}, {20, 20}}},
        {R"({"$type":"PiecewiseFunction"})", {{5, 0}}},
    };
    for (const Case& test : cases) {
        auto function = saves.Read<Function>(test.json);
        for (auto [x, y] : test.values) EXPECT_EQ(function->Evaluate(x), y) << test.json << " of " << x;
        // Compares two written texts, because the JSON of the case may leave out fields that have
        // defaults.
        EXPECT_EQ(saves.Write(saves.Read<Function>(saves.Write(function))), saves.Write(function));
    }
    // NaN is not equal to itself, so EXPECT_EQ could not check this.
    EXPECT_TRUE(std::isnan(saves.Read<Function>(R"({"$type":"PowerFunction","Power":0.5,"Multiplier":1})")->Evaluate(-1)));
}

// An element without an end takes all remaining values. When it is removed, 5 lies past the last
// end and the result is null.
TEST(RangeList, RangesExcludeTheirEnd) {
    auto list = saves.Read<std::vector<RangeListElement<int>>>(R"([{"to":5,"v":1},{"v":2}])");
    EXPECT_EQ(RangeListExtensions::GetElementForValue(list, 4.9)->Value, 1);
    EXPECT_EQ(RangeListExtensions::GetElementForValue(list, 5)->Value, 2);
    list.pop_back();
    EXPECT_EQ(RangeListExtensions::GetElementForValue(list, 5), nullptr);
}

// The amount is the sum of one increment for each level from 1 up. With 5 per level at first and
// 10 from level 5 on, level 7 has 4 * 5 + 3 * 10 = 50. The order of the entries does not matter,
// and levels below 1 give 0.
TEST(AIncrementalValue, SumsTheIncrementsOfAllLevels) {
    struct Case {
        std::string_view json;
        std::vector<std::pair<int, int>> amounts;
    } cases[] = {
        {R"({})", {{3, 0}}},
        {R"({"levelData":[{"increment":5},{"level":5,"increment":10}]})", {{-1, 0}, {0, 0}, {1, 5}, {4, 20}, {5, 30}, {7, 50}}},
        {R"({"levelData":[{"level":5,"increment":10},{"level":1,"increment":5}]})", {{7, 50}}},
        {R"({"levelData":[{"level":1,"increment":2},{"level":3,"increment":4},{"level":3,"increment":6}]})", {{1, 2}, {2, 4}, {9, 4}}},
    };
    for (const Case& test : cases) {
        auto value = saves.Read<IncrementalIntValue>(test.json);
        for (auto [level, amount] : test.amounts) EXPECT_EQ(value.GetAmount(level), amount) << test.json << " at " << level;
    }
    using namespace std::chrono;
    IncrementalTimeSpanValue duration({{1, minutes(5)}, {3, hours(1)}});
    // Levels 1 and 2 add 5 minutes each, levels 3 and 4 an hour each.
    EXPECT_EQ(duration.GetAmount(4), minutes(130));
}

TEST(ToggleableField, HasAValueOnlyIfToggledOn) {
    // A plain value is stored but leaves the field off, so Value() returns 5 while evaluating the
    // field gives the default 0. An optional switches the field on only if it holds something.
    ToggleableField<int> field = 5;
    EXPECT_EQ(field.Value(), 5);
    EXPECT_EQ(field.ToNullable(), std::nullopt);
    EXPECT_EQ(field.EvaluateField(), 0);
    EXPECT_EQ(ToggleableField<int>(std::optional(7)).ToNullable(), 7);
    EXPECT_FALSE(ToggleableField<int>(std::optional<int>()).IsToggled);

    auto read = saves.Read<ToggleableField<float>>(R"({"HasValue":true,"Value":2.5})");
    EXPECT_EQ(read.ToNullable(), 2.5f);
    EXPECT_EQ(saves.Write(read), R"({"HasValue":true,"Value":2.5})");
}

class Skin : public Engine::DataSheet {};

TEST(SerializableDictionary, KeepsOtherEntriesWhenNullKeysAreCleared) {
    auto& gold = Engine::DataSheet::Create<Skin>();
    auto& gone = Engine::DataSheet::Create<Skin>();
    auto& silver = Engine::DataSheet::Create<Skin>();
    SerializableDictionary<Engine::Ref<Skin>, int> prices;
    prices[&gold] = 1;
    prices[&gone] = 2;
    prices[&silver] = 3;
    // Taken before the object is destroyed, so that its old key can still be looked up afterwards.
    Engine::Ref<Skin> destroyed = &gone;
    Engine::DestroyNow(&gone);

    prices.ClearNullKeys();
    EXPECT_EQ(prices.erase(destroyed), 0);
    // Writes to the entry behind the cleared one. If its position had not been updated, this would
    // miss it or add a third entry.
    prices[&silver] = 4;
    EXPECT_EQ(saves.Write(std::vector<int>{*prices.TryGetValue(&gold), *prices.TryGetValue(&silver)}), "[1,4]");
    EXPECT_EQ(prices.size(), 2);
    EXPECT_EQ(prices.TryGetValue(destroyed), nullptr);
}

TEST(SerializableDictionary, IsSavedAsAJsonObjectInOrder) {
    using Table = SerializableDictionary<std::string, int>;
    auto table = saves.Read<Table>(R"({"b":1,"a":2})");
    // Removed and added again, b loses its first place and is written after a.
    table.erase("b");
    table["b"] = 3;
    EXPECT_EQ(saves.Write(table), R"({"a":2,"b":3})");
    EXPECT_TRUE(saves.Read<Table>("null").empty());
    EXPECT_THROW(table.at("c"), std::out_of_range);
}

}  // namespace
}  // namespace Entities::Utils
