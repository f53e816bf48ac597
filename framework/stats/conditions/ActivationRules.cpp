/*
 * Translates comparison rules into a yes or no for a given ordering, and into operator text. Both
 * switches cover the same six rules and have to be extended together.
 */
#include "framework/stats/conditions/ActivationRules.h"

#include <stdexcept>

namespace Orvo::Conditions {

// An unordered result, such as a comparison with NaN, fails all rules except NotEqualsTo, which
// accepts it.
bool ComparisonActivationRuleExtension::Allows(ComparisonActivationRule rule, std::partial_ordering order) {
    switch (rule) {
        case ComparisonActivationRule::GreaterOrEqualsTo: return order >= 0;
        case ComparisonActivationRule::GreaterThan: return order > 0;
        case ComparisonActivationRule::EqualsTo: return order == 0;
        case ComparisonActivationRule::LessOrEqualsTo: return order <= 0;
        case ComparisonActivationRule::LessThan: return order < 0;
        case ComparisonActivationRule::NotEqualsTo: return order != 0;
    }
    // Reached only by a number outside the enum, for example 6 cast to a rule.
    throw std::out_of_range("There is no such rule for comparing");
}

std::string_view ComparisonActivationRuleExtension::ToOperatorString(ComparisonActivationRule rule) {
    switch (rule) {
        case ComparisonActivationRule::GreaterOrEqualsTo: return ">=";
        case ComparisonActivationRule::GreaterThan: return ">";
        case ComparisonActivationRule::EqualsTo: return "==";
        case ComparisonActivationRule::LessOrEqualsTo: return "<=";
        case ComparisonActivationRule::LessThan: return "<";
        case ComparisonActivationRule::NotEqualsTo: return "!=";
    }
    throw std::out_of_range("There is no such rule for comparing");
}

}  // namespace Orvo::Conditions
