#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/types/TypeFwd.h"

namespace Orvo::Loader {

// A build switch, or its absence.
struct ScriptingDefineCondition {
    static void Describe(Engine::TypeBuilder<ScriptingDefineCondition>& type);
    std::string define;
    bool invert = false;
};

}  // namespace Orvo::Loader

namespace Orvo::Utils {

class RuntimeDefineUtils {
public:
    // The switches that this program was compiled with, of those that data may ask for.
    static const std::vector<std::string>& BuildDefines();
    // True when something is ruled out: a switch that it needs is missing, or one that it can't stand is there.
    static bool ResolveState(std::span<const Loader::ScriptingDefineCondition> conditions, std::span<const std::string> currentDefines);
};

}  // namespace Orvo::Utils
