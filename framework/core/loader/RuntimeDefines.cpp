/*
 * Collects the names of the switches that are set, from the build and from an optional data sheet,
 * and tests conditions against them. The build's part is fixed at compile time in one table, which
 * feeds both the list of known names and BuildDefines.
 */
#include "framework/core/loader/RuntimeDefines.h"

#include <algorithm>

#include "engine/content/KnownNames.h"
#include "engine/types/Type.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::Utils {

// Each known switch needs its own lines, because only the preprocessor can check it.
#ifdef NDEBUG
constexpr bool IsDevelopment = false;
#else
constexpr bool IsDevelopment = true;
#endif
#ifdef REMOVE_IAPS
constexpr bool RemovesPurchases = true;
#else
constexpr bool RemovesPurchases = false;
#endif
// A new switch needs an entry here as well as its preprocessor lines above.
constexpr std::pair<const char*, bool> Switches[] = {{"DEVELOPMENT_BUILD", IsDevelopment}, {"REMOVE_IAPS", RemovesPurchases}};

// Lists switches that aren't set too, because a condition can ask for their absence.
static const Engine::KnownNames buildSwitches("switch", [](const Engine::AssetReview::Names&) {
    std::vector<std::string> names;
    for (const auto& [name, isSet] : Switches) names.emplace_back(name);
    return names;
});

const std::vector<std::string>& RuntimeDefineUtils::BuildDefines() {
    static const auto defines = [] {
        std::vector<std::string> set;
        for (const auto& [name, isSet] : Switches) {
            if (isSet) set.emplace_back(name);
        }
        return set;
    }();
    return defines;
}

std::vector<std::string> RuntimeDefineUtils::AllDefines(const IRuntimeDefines* platformDefines) {
    std::vector<std::string> defines = BuildDefines();
    // CurrentDefines() is called twice, so it has to return the same vector both times. A name
    // that is in both sources appears twice, which doesn't matter to the search in ResolveState.
    if (platformDefines) defines.insert(defines.end(), platformDefines->CurrentDefines().begin(), platformDefines->CurrentDefines().end());
    return defines;
}

bool RuntimeDefineUtils::ResolveState(std::span<const Loader::ScriptingDefineCondition> conditions, std::span<const std::string> currentDefines) {
    return std::ranges::any_of(conditions, [&](const Loader::ScriptingDefineCondition& condition) {
        // A blank name is never a violation.
        if (Core::StringExtensions::IsNullEmptyOrWhitespace(condition.define)) return false;
        bool isPresent = std::ranges::find(currentDefines, condition.define) != currentDefines.end();
        // If a required switch is missing, both sides are false; if an excluded one is set, both
        // are true. Either way the condition is violated.
        return isPresent == condition.invert;
    });
}

}  // namespace Orvo::Utils

namespace Orvo::Loader {

void ScriptingDefineCondition::Describe(Engine::TypeBuilder<ScriptingDefineCondition>& type) {
    type.Fields<&ScriptingDefineCondition::invert>();
    type.Field<&ScriptingDefineCondition::define>().Names("switch");
}

}  // namespace Orvo::Loader
