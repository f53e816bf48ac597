#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/localization/LocalizedString.h"

namespace Entities::Unlockables {

class LockedDisplayConfig;

// Describes one type of condition as text, such as "Level: 12".
class AConditionDescription {
public:
    virtual ~AConditionDescription() = default;
    virtual bool Supports(const Orvo::Conditions::ICondition& condition) const = 0;
    virtual std::string FormatText(const Orvo::Conditions::ICondition& condition, const LockedDisplayConfig& config) const = 0;
};

// The texts for locked content. The first description that supports a condition is used.
class LockedDisplayConfig : public Engine::DataSheet {
public:
    static constexpr int MaxFormatDepth = 8;
    static void Describe(Engine::TypeBuilder<LockedDisplayConfig>& type);

    std::string LockedText() const;
    std::string ComingSoonText() const;

    const AConditionDescription* TryGetConditionDescription(const Orvo::Conditions::ICondition* condition) const;
    // Returns the text that describes the condition. Called by descriptions of conditions that contain other conditions. Returns nullopt if no
    // description supports the condition, or if the nesting is too deep, as in a cycle of shared requirements.
    std::optional<std::string> TryFormatCondition(const Orvo::Conditions::ICondition* condition) const;

private:
    Orvo::Localization::EngineLocalizedString _lockedText;
    Orvo::Localization::EngineLocalizedString _comingSoonText;
    std::vector<std::unique_ptr<AConditionDescription>> _conditionDescriptions;
    mutable int _formatDepth = 0;
};

}  // namespace Entities::Unlockables
