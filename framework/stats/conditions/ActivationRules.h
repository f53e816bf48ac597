#pragma once

#include <algorithm>
#include <compare>
#include <string_view>

namespace Orvo::Conditions {

enum class BoolActivationRule { IsTrue = 0, IsFalse = 1 };
enum class ComparisonActivationRule { GreaterOrEqualsTo = 0, GreaterThan = 1, EqualsTo = 2, LessOrEqualsTo = 3, LessThan = 4, NotEqualsTo = 5 };
enum class ListConditionMatchType { All = 0, Any = 1 };

// Compares two values by a rule, such as GreaterThan. All functions throw if the rule is unknown.
namespace ComparisonActivationRuleExtension {

bool Allows(ComparisonActivationRule rule, std::partial_ordering order);
template <class T>
bool CompareValues(ComparisonActivationRule rule, const T& left, const T& right) {
    return Allows(rule, left <=> right);
}
std::string_view ToOperatorString(ComparisonActivationRule rule);  // for example ">="

}  // namespace ComparisonActivationRuleExtension

// Applies a test to the entries of a list. If type is All, returns whether all entries pass. If it is Any, returns whether at least one entry passes.
// Stops as soon as the result is certain. Null entries are skipped.
template <class Entries, class Test>
bool Matches(ListConditionMatchType type, const Entries& entries, Test&& test) {
    auto passes = [&](const auto& entry, bool whenMissing) {
        if constexpr (requires { static_cast<bool>(entry); }) {
            if (!entry) return whenMissing;
        }
        return static_cast<bool>(test(entry));
    };
    switch (type) {
        case ListConditionMatchType::All: return std::ranges::all_of(entries, [&](const auto& entry) { return passes(entry, true); });
        case ListConditionMatchType::Any: return std::ranges::any_of(entries, [&](const auto& entry) { return passes(entry, false); });
    }
    return true;
}

}  // namespace Orvo::Conditions
