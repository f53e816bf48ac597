#include "framework/core/loader/RuntimeDefines.h"

#include <algorithm>

#include "engine/types/Type.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::Utils {

// Each known switch needs its own lines, because only the preprocessor can check it.
const std::vector<std::string>& RuntimeDefineUtils::BuildDefines() {
    static const std::vector<std::string> defines = {
#ifndef NDEBUG
        "DEVELOPMENT_BUILD",
#endif
#ifdef REMOVE_IAPS
        "REMOVE_IAPS",
#endif
    };
    return defines;
}

std::vector<std::string> RuntimeDefineUtils::AllDefines(const IRuntimeDefines* more) {
    std::vector<std::string> all = BuildDefines();
    if (more) all.insert(all.end(), more->CurrentDefines().begin(), more->CurrentDefines().end());
    return all;
}

bool RuntimeDefineUtils::ResolveState(std::span<const Loader::ScriptingDefineCondition> conditions, std::span<const std::string> currentDefines) {
    return std::ranges::any_of(conditions, [&](const Loader::ScriptingDefineCondition& condition) {
        if (Core::StringExtensions::IsNullEmptyOrWhitespace(condition.define)) return false;
        bool isPresent = std::ranges::find(currentDefines, condition.define) != currentDefines.end();
        return isPresent == condition.invert;
    });
}

}  // namespace Orvo::Utils

namespace Orvo::Loader {

void ScriptingDefineCondition::Describe(Engine::TypeBuilder<ScriptingDefineCondition>& type) {
    type.Fields<&ScriptingDefineCondition::define, &ScriptingDefineCondition::invert>();
}

}  // namespace Orvo::Loader
