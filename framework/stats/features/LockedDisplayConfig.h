#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/localization/LocalizedString.h"

namespace Entities::Unlockables {

class LockedDisplayConfig;

// Puts one kind of condition into words: "Level: 12".
class AConditionDescription {
public:
    virtual ~AConditionDescription() = default;
    virtual bool Supports(const Orvo::Conditions::ICondition& condition) const = 0;
    virtual std::string FormatText(const Orvo::Conditions::ICondition& condition,
                                   const LockedDisplayConfig& config) const = 0;
};

// The words for what isn't available yet. Of the descriptions, the first that knows a condition is used.
class LockedDisplayConfig : public Engine::DataSheet {
public:
    static constexpr int MaxFormatDepth = 8;
    static void Describe(Engine::TypeBuilder<LockedDisplayConfig>& type);

    std::string LockedText() const;
    std::string ComingSoonText() const;

    const AConditionDescription* TryGetConditionDescription(const Orvo::Conditions::ICondition* condition) const;
    // For descriptions of conditions that hold others. None for what nobody can describe, and where it goes too deep,
    // as between shared requirements that ask for each other.
    std::optional<std::string> TryFormatCondition(const Orvo::Conditions::ICondition* condition) const;

private:
    Orvo::Localization::EngineLocalizedString _lockedText;
    Orvo::Localization::EngineLocalizedString _comingSoonText;
    std::vector<std::unique_ptr<AConditionDescription>> _conditionDescriptions;
    mutable int _formatDepth = 0;
};

}  // namespace Entities::Unlockables
