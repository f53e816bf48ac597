/*
 * Writes the texts that tell players what a locked thing still requires. For requirements with a
 * number, GetValue supplies the number and FormatValue puts it into the configured text.
 * Requirements that wrap others pass the inner one back to the LockedDisplayConfig, which looks
 * for a text for it, so nesting needs no special code here. If no text is found, most fall back to
 * the general locked text.
 */
#include "framework/stats/features/ConditionDescriptions.h"

#include "engine/types/Type.h"

namespace Entities::Unlockables {

using Orvo::Unlockables::ABoolRequirement;
using Orvo::Unlockables::AIntRequirement;
using Orvo::Unlockables::SharedRequirement;

std::string ValueDescription::FormatValue(std::string value) const {
    Orvo::Localization::EngineLocalizedString label = _label;
    // Here the label's own text decides where the value goes, and `_format` isn't used.
    if (_mode == ConditionDescriptionTextMode::LocalizedParameter) return label.WithLocalizedParameter(_parameterName, std::move(value));
    // A label that isn't set is replaced by its fallback text, or by nothing if it has none.
    std::string name = label.IsEmpty() ? label.Fallback().value_or("") : label.ToString();
    // Without a format, "Level" and "5" become "Level: 5". The format is known only at run time,
    // so a malformed one, or one that asks for {2}, throws here instead of failing to compile.
    return fmt::format(fmt::runtime(_format.empty() ? "{0}: {1}" : _format), name, value);
}

std::string ProfileLevelConditionDescription::GetValue(const AProfileLevelRequirement& requirement) const {
    return fmt::to_string(LeastValue(requirement));
}

std::string StageIndexUnlockedConditionDescription::GetValue(const AStageIndexRequirement& requirement) const {
    // Shows the index as a number that starts at 1, so index 4 appears as 5.
    return fmt::to_string(LeastValue(requirement) + 1);
}

std::string BuildingUnlockedConditionDescription::FormatTextTyped(const ABuildingRequirement& requirement, const LockedDisplayConfig& config) const {
    // Describes the requirement for constructing the building, not the building itself.
    std::optional<std::string> text = config.TryFormatCondition(requirement.ConstructionRequirement());
    return text ? *text : config.LockedText();
}

// Null if the definition isn't set or has no requirement.
static const Orvo::Unlockables::IRequirement* Inner(const SharedRequirement& requirement) {
    auto* definition = requirement.RequirementDefinition();
    return definition ? definition->Requirement() : nullptr;
}

// An empty shared requirement isn't supported, as there is nothing inside to describe.
bool SharedRequirementConditionDescription::SupportsTyped(const SharedRequirement& requirement) const { return Inner(requirement); }

std::string SharedRequirementConditionDescription::FormatTextTyped(const SharedRequirement& requirement, const LockedDisplayConfig& config) const {
    // Gives an empty text, not the general locked text, if the inner requirement can't be
    // described.
    return config.TryFormatCondition(Inner(requirement)).value_or("");
}

std::string CompoundRequirementConditionDescription::FormatTextTyped(const Orvo::Unlockables::CompoundRequirement& requirement,
                                                                     const LockedDisplayConfig& config) const {
    for (const auto& each : requirement.Requirements()) {
        // Requirements that are already met are skipped, so players see one that they still lack.
        if (Orvo::Conditions::ConditionExtensions::TryEvaluate(each)) continue;
        // An unmet requirement without a text doesn't end the search. If the first is met, the
        // second has no text and the third has one, the third is shown.
        if (auto text = config.TryFormatCondition(each.get())) return *text;
    }
    // Reached if the list is empty, all requirements are met, or no unmet one has a text.
    return config.LockedText();
}

void ValueDescription::Describe(Engine::TypeBuilder<ValueDescription>& type) {
    type.Field<&ValueDescription::_mode>();
    type.Field<&ValueDescription::_label>().Needed("Players don't see what they need. Set a text, such as Features/OpensWithLevel.");
    // These must match the arguments in FormatValue: 0 is the label and 1 the value.
    type.Field<&ValueDescription::_format>().Placeholders({"0", "1"});
    type.Field<&ValueDescription::_parameterName>().Names("placeholder");
}

void ProfileLevelConditionDescription::Describe(Engine::TypeBuilder<ProfileLevelConditionDescription>& type) {
    type.Name("Entities.Unlockables.LockedDisplay.ProfileLevelConditionDescription").Base<ValueDescription>();
}

void StageIndexUnlockedConditionDescription::Describe(Engine::TypeBuilder<StageIndexUnlockedConditionDescription>& type) {
    type.Name("Entities.Unlockables.LockedDisplay.StageIndexUnlockedConditionDescription").Base<ValueDescription>();
}

void BuildingUnlockedConditionDescription::Describe(Engine::TypeBuilder<BuildingUnlockedConditionDescription>& type) {
    type.Name("Entities.Unlockables.LockedDisplay.BuildingUnlockedConditionDescription");
}

void SharedRequirementConditionDescription::Describe(Engine::TypeBuilder<SharedRequirementConditionDescription>& type) {
    type.Name("Entities.Unlockables.LockedDisplay.SharedRequirementConditionDescription");
}

static const Engine::Described<StageIndexUnlockedConditionDescription, CompoundRequirementConditionDescription> described;

}  // namespace Entities::Unlockables
