#pragma once

#include "framework/stats/features/LockedDisplayConfig.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/stats/unlockables/Requirements.h"
#include "framework/stats/unlockables/SharedRequirement.h"

namespace Entities::Unlockables {

// Requirements that can be described in a text for players. The game derives its requirements for the profile, stages and buildings from these.
class AProfileLevelRequirement : public Orvo::Unlockables::AIntRequirement {};
class AStageIndexRequirement : public Orvo::Unlockables::AIntRequirement {};
class ABuildingRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    // Returns the condition that must hold before the building can be constructed. Returns null if there is none.
    virtual const Orvo::Conditions::ICondition* ConstructionRequirement() const = 0;
};

template <class TCondition>
class ATypedConditionDescription : public AConditionDescription {
public:
    bool Supports(const Orvo::Conditions::ICondition& condition) const override {
        auto* typed = Engine::As<const TCondition>(&condition);
        return typed && SupportsTyped(*typed);
    }
    std::string FormatText(const Orvo::Conditions::ICondition& condition, const LockedDisplayConfig& config) const override {
        auto* typed = Engine::As<const TCondition>(&condition);
        return typed ? FormatTextTyped(*typed, config) : "";
    }

protected:
    virtual bool SupportsTyped(const TCondition&) const { return true; }
    virtual std::string FormatTextTyped(const TCondition& condition, const LockedDisplayConfig& config) const = 0;
};

enum class ConditionDescriptionTextMode {
    Format = 0,              // joins the label and the value by the format string
    LocalizedParameter = 1,  // the label is a sentence with a parameter for the value
};

// Defines how a value is displayed.
class ValueDescription {
public:
    static void Describe(Engine::TypeBuilder<ValueDescription>& type);
    std::string FormatValue(std::string value) const;

private:
    ConditionDescriptionTextMode _mode = ConditionDescriptionTextMode::Format;
    Orvo::Localization::EngineLocalizedString _label;
    std::string _format = "{0}: {1}";
    std::string _parameterName = "VALUE";
};

// Describes conditions that depend on a single value.
template <class TCondition>
class ASingleValueConditionDescription : public ATypedConditionDescription<TCondition>, public ValueDescription {
protected:
    virtual std::string GetValue(const TCondition& condition) const = 0;
    std::string FormatTextTyped(const TCondition& condition, const LockedDisplayConfig&) const override { return FormatValue(GetValue(condition)); }
};

// Describes requirements for a minimum value, such as "at least 5". Requirements with other comparisons aren't supported.
template <class TRequirement>
class ALeastValueDescription : public ASingleValueConditionDescription<TRequirement> {
protected:
    using Rule = Orvo::Conditions::ComparisonActivationRule;
    bool SupportsTyped(const TRequirement& requirement) const override {
        return requirement.ActivationRule() == Rule::GreaterOrEqualsTo || requirement.ActivationRule() == Rule::GreaterThan;
    }
    static int LeastValue(const TRequirement& requirement) {
        return requirement.ActivationValue() + (requirement.ActivationRule() == Rule::GreaterThan ? 1 : 0);
    }
};

class ProfileLevelConditionDescription : public ALeastValueDescription<AProfileLevelRequirement> {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelConditionDescription>& type);

protected:
    std::string GetValue(const AProfileLevelRequirement& requirement) const override;
};

// Describes the stage that the player must reach. Shows the number of the stage, which starts at 1, instead of its index, which starts at 0.
class StageIndexUnlockedConditionDescription : public ALeastValueDescription<AStageIndexRequirement> {
public:
    static void Describe(Engine::TypeBuilder<StageIndexUnlockedConditionDescription>& type);

protected:
    std::string GetValue(const AStageIndexRequirement& requirement) const override;
};

// Describes a requirement for a building. Shows the condition that must hold before the building can be constructed.
class BuildingUnlockedConditionDescription : public ATypedConditionDescription<ABuildingRequirement> {
public:
    static void Describe(Engine::TypeBuilder<BuildingUnlockedConditionDescription>& type);

protected:
    std::string FormatTextTyped(const ABuildingRequirement& requirement, const LockedDisplayConfig& config) const override;
};

class SharedRequirementConditionDescription : public ATypedConditionDescription<Orvo::Unlockables::SharedRequirement> {
public:
    static void Describe(Engine::TypeBuilder<SharedRequirementConditionDescription>& type);

protected:
    bool SupportsTyped(const Orvo::Unlockables::SharedRequirement& requirement) const override;
    std::string FormatTextTyped(const Orvo::Unlockables::SharedRequirement& requirement, const LockedDisplayConfig& config) const override;
};

// Describes several combined requirements by the first one that isn't met and has a description.
class CompoundRequirementConditionDescription : public ATypedConditionDescription<Orvo::Unlockables::CompoundRequirement> {
protected:
    std::string FormatTextTyped(const Orvo::Unlockables::CompoundRequirement& requirement, const LockedDisplayConfig& config) const override;
};

}  // namespace Entities::Unlockables
