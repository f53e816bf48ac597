/*
 * Logs a cycle once and marks the state that the nested calls share, until the outermost call ends
 * and clears the mark.
 */
#include "framework/stats/conditions/CycleGuard.h"

#include "framework/core/text/Debug.h"

namespace Orvo::Conditions {

void CycleGuard::Report(std::string_view name) {
    if (!_state->isCycle) Debug::LogError(fmt::format("{} refers to itself in a cycle", name));
    _state->isCycle = true;
}

}  // namespace Orvo::Conditions
