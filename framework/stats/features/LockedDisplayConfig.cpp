/*
 * Supplies the texts for locked content and picks the description that turns a condition into
 * text. Descriptions of nested conditions can call TryFormatCondition again through the config
 * they receive, and _formatDepth, shared by these calls, limits the recursion.
 */
#include "framework/stats/features/LockedDisplayConfig.h"

#include "engine/types/Type.h"

namespace Entities::Unlockables {

using Orvo::Conditions::ICondition;

static std::string TextOf(const Orvo::Localization::EngineLocalizedString& string) {
    // An empty string gives its fallback text, or no text if it has none.
    return string.IsEmpty() ? string.Fallback().value_or("") : string.ToString();
}

std::string LockedDisplayConfig::LockedText() const { return TextOf(_lockedText); }
std::string LockedDisplayConfig::ComingSoonText() const { return TextOf(_comingSoonText); }

const AConditionDescription* LockedDisplayConfig::TryGetConditionDescription(const ICondition* condition) const {
    auto supports = [&](const auto& description) { return description && description->Supports(*condition); };
    // A null condition must skip the search, because supports dereferences it.
    auto found = condition ? std::ranges::find_if(_conditionDescriptions, supports) : _conditionDescriptions.end();
    return found == _conditionDescriptions.end() ? nullptr : found->get();
}

std::optional<std::string> LockedDisplayConfig::TryFormatCondition(const ICondition* condition) const {
    // With a limit of 8, calls at depths 0 to 7 can be formatted, and a ninth nested call returns
    // nullopt.
    if (_formatDepth == MaxFormatDepth) return std::nullopt;
    const AConditionDescription* description = TryGetConditionDescription(condition);
    if (!description) return std::nullopt;
    // The destructor lowers the depth again even if FormatText throws.
    struct Level {
        int& depth;
        explicit Level(int& depth) : depth(depth) { ++depth; }
        ~Level() { --depth; }
    } level(_formatDepth);
    return description->FormatText(*condition, *this);
}

void LockedDisplayConfig::Describe(Engine::TypeBuilder<LockedDisplayConfig>& type) {
    type.Name("Entities.Unlockables.LockedDisplay.LockedDisplayConfig");
    type.Fields<&LockedDisplayConfig::_lockedText, &LockedDisplayConfig::_comingSoonText, &LockedDisplayConfig::_conditionDescriptions>();
}

}  // namespace Entities::Unlockables
