#include "framework/stats/conditions/RuntimeDefineCondition.h"

#include "engine/types/Type.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::Utils {

const std::vector<std::string>& GlobalRuntimeDefines::CurrentDefines() {
    static const std::vector<std::string> none;
    return HasInstance() ? Instance()->_currentDefines : none;
}

bool GlobalRuntimeDefines::Contains(std::string_view define) { return std::ranges::find(CurrentDefines(), define) != CurrentDefines().end(); }

bool RuntimeDefineUtils::ResolveState(std::span<const Loader::ScriptingDefineCondition> conditions, std::span<const std::string> currentDefines) {
    return std::ranges::any_of(conditions, [&](const Loader::ScriptingDefineCondition& condition) {
        if (Core::StringExtensions::IsNullEmptyOrWhitespace(condition.define)) return false;
        bool isPresent = std::ranges::find(currentDefines, condition.define) != currentDefines.end();
        return isPresent == condition.invert;
    });
}

void GlobalRuntimeDefines::Describe(Engine::TypeBuilder<GlobalRuntimeDefines>& type) {
    type.Field("currentDefines", &GlobalRuntimeDefines::_currentDefines);
}
static const Engine::Described<GlobalRuntimeDefines> described;

void RuntimeDefineCondition::Describe(Engine::TypeBuilder<RuntimeDefineCondition>& type) {
    type.SaveName("RuntimeDefineCondition").Base<ACompoundCondition<std::string>>();
    type.Field("defines", &RuntimeDefineCondition::_defines);
    type.Saved("Defs", &RuntimeDefineCondition::_defines);
}
static const Engine::Described<RuntimeDefineCondition> describedCondition;

}  // namespace Orvo::Utils
