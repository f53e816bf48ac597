/*
 * Checks at runtime whether switches are set. RuntimeDefineCondition passes each of its names to
 * GlobalRuntimeDefines::Contains, and its base class combines the answers.
 */
#include "framework/stats/conditions/RuntimeDefineCondition.h"

#include "engine/content/KnownNames.h"
#include "engine/types/Type.h"

namespace Orvo::Utils {

bool GlobalRuntimeDefines::Contains(std::string_view define) {
    // The list is fetched anew for each call, so a check costs a copy and a linear search. Names
    // must match exactly, including upper and lower case.
    std::vector<std::string> defines = RuntimeDefineUtils::AllDefines(Instance());
    return std::ranges::find(defines, define) != defines.end();
}

void GlobalRuntimeDefines::Describe(Engine::TypeBuilder<GlobalRuntimeDefines>& type) { type.Field<&GlobalRuntimeDefines::_currentDefines>(); }

static const Engine::NamesOf<GlobalRuntimeDefines> switches("switch", &GlobalRuntimeDefines::CurrentDefines);

void RuntimeDefineCondition::Describe(Engine::TypeBuilder<RuntimeDefineCondition>& type) {
    type.SaveName("RuntimeDefineCondition").Base<ACompoundCondition<std::string>>();
    type.Field<&RuntimeDefineCondition::_defines>().Names("switch");
    type.Saved("Defs", &RuntimeDefineCondition::_defines);
}

}  // namespace Orvo::Utils
