/*
 * Checks how a base value is scaled by level records read from JSON, and how such definitions are
 * looked up. A record applies from its own level until the next record takes over, and the effects
 * accumulate. The second test writes files to a content folder first, then loads a translator that
 * finds a definition by its own ID or by a second one mapped to it.
 */
#include <gtest/gtest.h>

#include "engine/json/JsonSerializer.h"
#include "engine/tests/ContentFolder.h"
#include "framework/stats/ValueScalingDefinition.h"

namespace Orvo::Utils {
namespace {

TEST(ValueScalingDefinition, ScalesTheValueWithTheLevel) {
    // At level 7 the first case adds 4 * 10 for levels 1 to 4 and 3 * 20 for levels 5 to 7, so 100
    // becomes 200. Two records with the same level turn the scaling off, and the base comes back
    // unchanged.
    struct Case {
        std::string_view json;
        int base;
        std::vector<std::pair<int, int>> values;
    } cases[] = {
        {R"({"Recs":[{"Lv":1,"Scale":10},{"Lv":5,"Scale":20}]})", 100, {{-1, 100}, {0, 100}, {1, 110}, {3, 130}, {7, 200}}},
        {R"({"Recs":[{"Lv":5,"Scale":20},{"Lv":1,"Scale":10}]})", 100, {{7, 200}}},
        {R"({"Type":1,"Recs":[{"Lv":1,"Scale":5}]})", 100, {{3, 115}}},
        {R"({"Type":2,"Recs":[{"Lv":1,"Scale":1.1}]})", 100, {{2, 121}}},
        {R"({"Type":3,"Recs":[{"Lv":1,"Scale":0.25}]})", 100, {{2, 150}}},
        {R"({"Recs":[{"Lv":1,"Scale":0.5}]})", 10, {{2, 11}}},
        {R"({"Recs":[{"Lv":1,"Scale":0.5},{"Lv":2,"Scale":0.5}]})", 10, {{2, 10}}},  // the value is rounded after each record
        {R"({"Recs":[{"Lv":1,"Scale":5},{"Lv":1,"Scale":7},{"Lv":2,"Scale":7}]})", 100, {{3, 100}}},
        {R"({"Recs":[{"Lv":3,"Scale":5}]})", 100, {{2, 100}}},
        {R"({})", 100, {{2, 100}}},
    };
    for (const Case& test : cases) {
        auto& scaling = Engine::DataSheet::Create<ValueScalingDefinition>();
        Engine::JsonSerializer().Populate(test.json, scaling);
        for (auto [level, value] : test.values) {
            EXPECT_EQ(scaling.ScaleValue(test.base, level), value) << test.json << " at " << level;
        }
    }
    auto& scaling = Engine::DataSheet::Create<ValueScalingDefinition>();
    Engine::JsonSerializer().Populate(R"({"Type":2,"Recs":[{"Lv":1,"Scale":10}]})", scaling);
    // Ten levels of factor 10 give 10^10, which doesn't fit in an int; the float overload can hold
    // it.
    EXPECT_THROW(scaling.ScaleValue(1, 10), std::overflow_error);
    EXPECT_EQ(scaling.ScaleValue(1.0f, 10), 1e10f);
    EXPECT_THROW(Engine::JsonSerializer().Populate(R"({"Type":7})", scaling), Engine::JsonError);
}

TEST(ValueScalingDefinitionsTranslator, FindsDefinitionsByTheirId) {
    Engine::ContentFolder content;
    content.Write("data/fast.json", R"({"$type":"ValueScalingDefinition","uniqueID":"fast","scalingType":"Multiplier"})");
    content.Write("data/all.json", R"({"$type":"ValueScalingDefinitionsTranslator","definitions":["data/fast"],)"
                                   R"("migrationPresets":[{"originalID":"quick","definition":"data/fast"}]})");
    auto* translator = Engine::Assets::Load<ValueScalingDefinitionsTranslator>("data/all");
    ASSERT_TRUE(translator);
    ValueScalingDefinition* fast = translator->GetDefinition("fast");
    ASSERT_TRUE(fast);
    EXPECT_EQ(fast->ScalingType(), ValueScalingType::Multiplier);
    // The preset leads to the same object, not to a copy.
    EXPECT_EQ(translator->GetDefinition("quick"), fast);
}

}  // namespace
}  // namespace Orvo::Utils
