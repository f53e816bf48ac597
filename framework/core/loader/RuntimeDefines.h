#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/Fwd.h"

namespace Orvo::Loader {

// Requires that a compiler switch is set, or that it isn't.
struct ScriptingDefineCondition {
    static void Describe(Engine::TypeBuilder<ScriptingDefineCondition>& type);
    std::string define;
    bool invert = false;
};

}  // namespace Orvo::Loader

namespace Orvo::Utils {

// A data sheet with switches that designers define, in addition to those of the build.
class IRuntimeDefines {
public:
    virtual ~IRuntimeDefines() = default;
    virtual const std::vector<std::string>& CurrentDefines() const = 0;
};

namespace RuntimeDefineUtils {

// Returns the known compiler switches that are set in this build.
const std::vector<std::string>& BuildDefines();
// Returns the switches of the build and those of a data sheet, which can be null.
std::vector<std::string> AllDefines(const IRuntimeDefines* platformDefines);
// Returns true if any condition is violated: a required switch is missing or an excluded one is set.
bool ResolveState(std::span<const Loader::ScriptingDefineCondition> conditions, std::span<const std::string> currentDefines);

}  // namespace RuntimeDefineUtils

}  // namespace Orvo::Utils
