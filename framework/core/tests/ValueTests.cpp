/*
 * Checks number ranges, sizes, amounts and class references by the values they return. The number
 * tests build a value and compare its results directly, some of them past a limit. The last test
 * goes through the JSON serializer and the type information, and catches the warning with a
 * temporary log listener.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/json/JsonSerializer.h"
#include "framework/core/definitions/UType.h"
#include "framework/core/numbers/Amount.h"
#include "framework/core/numbers/MinMaxPair.h"
#include "framework/core/numbers/Size.h"

namespace Orvo::DataStructures {
namespace {

TEST(MinMaxPair, ClampAndLimitDifferOnlyIfTheRangeIsReversed) {
    MinMaxPair turned{5, 1};
    // 3 lies below the first bound 5 and above the second bound 1, so both bounds apply: Clamp
    // answers with the first, Limit with the second.
    EXPECT_EQ(turned.Clamp(3), 5);
    EXPECT_EQ(turned.Limit(3), 1);
    EXPECT_EQ(turned.Length(), -4);
    MinMaxPair range{1, 5};
    for (float value : {0.f, 3.f, 9.f}) EXPECT_EQ(range.Clamp(value), range.Limit(value));
}

TEST(MinMaxVector2, StaysWithinItsLimits) {
    MinMaxVector2 point;
    point.SetValue({2, -1});
    // The default limits run from 0 to 1 on both axes.
    EXPECT_EQ(point.Value(), Engine::Vector2(1, 0));
}

TEST(Size, IsSavedByShortNames) {
    Size size{3, 2};
    EXPECT_EQ(Engine::JsonSerializer().Write(size), R"({"W":3,"H":2})");
    EXPECT_TRUE(size.Contains(2, 1));
    // The upper edge is exclusive: a width of 3 has the columns 0 to 2.
    EXPECT_FALSE(size.Contains(3, 0));
    EXPECT_FALSE(size.Contains(-1, 0));
    EXPECT_EQ(size.ToString(), "(3, 2)");
}

TEST(Amount, StoresTheValueOfItsType) {
    Amount half(AmountType::Relative, 0.5);
    EXPECT_EQ(half.Value(), 0.5);
    EXPECT_EQ(half.AbsoluteValue, 0);
}

struct Named {
    static void Describe(Engine::TypeBuilder<Named>& type) { type.Name("Orvo.Tests.Named"); }
};

TEST(UType, FindsItsClassByTheStoredName) {
    const Engine::Type* named = &Engine::Type::Of<Named>();
    EXPECT_EQ(UType(named).ClassRef(), "Orvo.Tests.Named, Orvo");
    Engine::JsonSerializer designers({.form = Engine::DataForm::Fields});
    EXPECT_EQ(designers.Read<UType>("\"Orvo.Tests.Named, Orvo\"").Type(), named);

    std::string warning;
    int listener = Engine::Log::AddListener([&](const Engine::LogEntry& line) { warning = line.text; });
    UType unknown = designers.Read<UType>("\"Orvo.Tests.Gone, Orvo\"");
    // The listener holds a reference to the local string, so it has to go before the string does.
    Engine::Log::RemoveListener(listener);
    EXPECT_TRUE(warning.ends_with("was referenced but class type was not found.")) << warning;
    EXPECT_EQ(unknown, UType());
    EXPECT_EQ(unknown.ToString(), "(None)");
}

}  // namespace
}  // namespace Orvo::DataStructures
