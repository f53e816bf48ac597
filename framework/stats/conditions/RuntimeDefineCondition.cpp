#include "framework/stats/conditions/RuntimeDefineCondition.h"

#include "engine/types/Type.h"

namespace Orvo::Utils {

bool GlobalRuntimeDefines::Contains(std::string_view define) {
    auto has = [&](const std::vector<std::string>& defines) { return std::ranges::find(defines, define) != defines.end(); };
    return has(RuntimeDefineUtils::BuildDefines()) || (HasInstance() && has(Instance()->_currentDefines));
}

void GlobalRuntimeDefines::Describe(Engine::TypeBuilder<GlobalRuntimeDefines>& type) { type.Field<&GlobalRuntimeDefines::_currentDefines>(); }

void RuntimeDefineCondition::Describe(Engine::TypeBuilder<RuntimeDefineCondition>& type) {
    type.SaveName("RuntimeDefineCondition").Base<ACompoundCondition<std::string>>();
    type.Field<&RuntimeDefineCondition::_defines>();
    type.Saved("Defs", &RuntimeDefineCondition::_defines);
}

}  // namespace Orvo::Utils
