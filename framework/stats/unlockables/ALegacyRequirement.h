/*
 * Splits an older requirement into layers: the base holds the unlocked flag, the bool and number
 * classes apply an activation rule in IsMet, and concrete subclasses supply SourceValue. The int
 * and double variants add the display text. The float alias has none, so its subclasses must write
 * both display functions themselves.
 */
#pragma once

#include "framework/stats/conditions/ActivationRules.h"

#include "engine/Fwd.h"

namespace Orvo::Unlockables::Legacy {

enum class LegacyBoolActivationRule { IsTrue = 0, IsFalse = 1 };

// The base of requirements in older content. They don't notify listeners, so their owner must call CheckUnlocked from time to time. They stay
// unlocked once they were met.
class ALegacyRequirement {
public:
    static void Describe(Engine::TypeBuilder<ALegacyRequirement>& type);
    virtual ~ALegacyRequirement() = default;

    bool Unlocked() const { return _unlocked; }
    bool CheckUnlocked(bool deepCheck = false);
    virtual float GetUnlockedRatio() const = 0;
    virtual std::string GetActivationDisplayValue() const = 0;
    virtual std::string GetCurrentDisplayValue() const = 0;

protected:
    // Tests the condition as it is now, regardless of the stored flag.
    virtual bool IsMet() const = 0;

private:
    bool _unlocked = false;
};

class ALegacyBoolRequirement : public ALegacyRequirement {
public:
    static void Describe(Engine::TypeBuilder<ALegacyBoolRequirement>& type);
    explicit ALegacyBoolRequirement(LegacyBoolActivationRule rule = LegacyBoolActivationRule::IsTrue) : ActivationRule(rule) {}

    // Reads the stored flag, not SourceValue, so the ratio stays 0 until CheckUnlocked has found
    // the condition met.
    float GetUnlockedRatio() const override { return Unlocked() ? 1 : 0; }
    std::string GetActivationDisplayValue() const override { return "1"; }
    std::string GetCurrentDisplayValue() const override { return SourceValue() ? "1" : "0"; }

    LegacyBoolActivationRule ActivationRule;

protected:
    virtual bool SourceValue() const = 0;
    bool IsMet() const override;
};

// Compares a number with the activation value. Only the change of the number since StartVal counts.
template <class T>
class ALegacyNumberRequirement : public ALegacyRequirement {
public:
    static void Describe(Engine::TypeBuilder<ALegacyNumberRequirement>& type) {
        type.template Base<ALegacyRequirement>();
        type.Both("StartVal", &ALegacyNumberRequirement::StartVal);
        type.Both("ActivationRule", &ALegacyNumberRequirement::ActivationRule);
        type.Both("ActivationVal", &ALegacyNumberRequirement::ActivationVal);
    }
    // The start value comes last here although it is the first member. With the arguments (rule,
    // 10, 5), the source must reach 15 before the current value equals the activation value.
    explicit ALegacyNumberRequirement(Conditions::ComparisonActivationRule rule = {}, T activationValue = {}, T startValue = {})
        : StartVal(startValue), ActivationRule(rule), ActivationVal(activationValue) {}

    // With a StartVal of 20, a source value of 25 counts as 5. The result is negative if the
    // source falls below its start.
    T CurrentValue() const { return SourceValue() - StartVal; }
    float GetUnlockedRatio() const override;

    T StartVal;
    // Must not be NotEqualsTo, for which IsMet throws.
    Conditions::ComparisonActivationRule ActivationRule;
    // Compared with CurrentValue, so it is an amount on top of StartVal and not a total of the
    // source.
    T ActivationVal;

protected:
    virtual T SourceValue() const = 0;
    bool IsMet() const override;
};

class ALegacyIntRequirement : public ALegacyNumberRequirement<int> {
public:
    using ALegacyNumberRequirement::ALegacyNumberRequirement;
    std::string GetActivationDisplayValue() const override;
    std::string GetCurrentDisplayValue() const override;  // not higher than the activation value, so that players never see "12 of 10"
};

using ALegacyFloatRequirement = ALegacyNumberRequirement<float>;

class ALegacyDoubleRequirement : public ALegacyNumberRequirement<double> {
public:
    using ALegacyNumberRequirement::ALegacyNumberRequirement;
    std::string GetActivationDisplayValue() const override;
    // Not limited to the activation value, unlike the text of the int variant.
    std::string GetCurrentDisplayValue() const override;
};

}  // namespace Orvo::Unlockables::Legacy
