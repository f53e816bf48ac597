/*
 * Marks a chain of nested calls as circular and logs it only on first detection.
 */
#include "framework/stats/conditions/CircleGuard.h"

#include "framework/core/text/Debug.h"

namespace Orvo::Conditions {

void CircleGuard::Report(std::string_view who) {
    if (!_state->isCircle) Debug::LogError(fmt::format("{} leads back to itself", who));
    _state->isCircle = true;
}

}  // namespace Orvo::Conditions
