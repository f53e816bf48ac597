/*
 * Decides whether older requirements are met and turns their numbers into ratios and text.
 * CheckUnlocked calls the IsMet of the subclass and keeps a positive answer in the base, where
 * GetUnlockedRatio looks first. IsMet applies the activation rule to the value that a concrete
 * subclass supplies.
 */
#include "framework/stats/unlockables/ALegacyRequirement.h"

#include "engine/types/Type.h"
#include "framework/core/text/FormatHelper.h"

namespace Orvo::Unlockables::Legacy {

using Conditions::ComparisonActivationRule;

// Once the flag is true, IsMet isn't evaluated again, so a value that falls later can't lock the
// requirement.
bool ALegacyRequirement::CheckUnlocked(bool) { return _unlocked = _unlocked || IsMet(); }

bool ALegacyBoolRequirement::IsMet() const {
    switch (ActivationRule) {
        case LegacyBoolActivationRule::IsTrue: return SourceValue();
        case LegacyBoolActivationRule::IsFalse: return !SourceValue();
    }
    throw std::out_of_range("There is no such rule for a truth value");
}

template <class T>
bool ALegacyNumberRequirement<T>::IsMet() const {
    if (ActivationRule == ComparisonActivationRule::NotEqualsTo) throw std::out_of_range("Older requirements can't ask for a difference");
    T current = CurrentValue();
    // Doubles are equal within 0.001, so 9.9995 matches 10 in spite of rounding errors.
    if (std::is_same_v<T, double> && ActivationRule == ComparisonActivationRule::EqualsTo) return std::abs(double(current - ActivationVal)) < 0.001;
    return Conditions::ComparisonActivationRuleExtension::CompareValues(ActivationRule, current, ActivationVal);
}

template <class T>
float ALegacyNumberRequirement<T>::GetUnlockedRatio() const {
    if (Unlocked()) return 1;
    // Converting before the division keeps the fraction of integers: 3 of 10 is 0.3, not 0.
    float ratio = static_cast<float>(CurrentValue()) / static_cast<float>(ActivationVal);
    // If the activation value is 0, a current value of 5 gives infinity and thus 1, while 0 gives
    // NaN, which fails the comparison and returns 0.
    return ratio > 0 ? std::min(ratio, 1.f) : 0;
}

// The template's methods are defined in this source file, so another number type needs its own
// instantiation here to link.
template class ALegacyNumberRequirement<int>;
template class ALegacyNumberRequirement<float>;
template class ALegacyNumberRequirement<double>;

std::string ALegacyIntRequirement::GetActivationDisplayValue() const { return fmt::to_string(ActivationVal); }
std::string ALegacyIntRequirement::GetCurrentDisplayValue() const { return fmt::to_string(std::min(CurrentValue(), ActivationVal)); }

std::string ALegacyDoubleRequirement::GetActivationDisplayValue() const { return Utils::FormatHelper::FormatLargeNumber(ActivationVal); }
std::string ALegacyDoubleRequirement::GetCurrentDisplayValue() const { return Utils::FormatHelper::FormatLargeNumber(CurrentValue()); }

void ALegacyRequirement::Describe(Engine::TypeBuilder<ALegacyRequirement>& type) { type.Field<&ALegacyRequirement::_unlocked>(); }
void ALegacyBoolRequirement::Describe(Engine::TypeBuilder<ALegacyBoolRequirement>& type) {
    type.Base<ALegacyRequirement>();
    type.Both("ActivationRule", &ALegacyBoolRequirement::ActivationRule);
}

}  // namespace Orvo::Unlockables::Legacy
