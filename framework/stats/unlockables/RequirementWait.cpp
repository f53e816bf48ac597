/*
 * Waits by following a requirement and evaluating it again at each notification, until it is met.
 */
#include "framework/stats/unlockables/RequirementWait.h"

namespace Orvo::Unlockables {

void RequirementWait::Begin(IRequirement* requirement, Engine::Action<> callback) {
    End();
    if (!requirement || requirement->Evaluate()) return callback();
    _requirement = requirement;
    _callback = std::move(callback);
    requirement->AddFollower({this, &RequirementWait::Check});
}

void RequirementWait::End() {
    if (auto requirement = std::exchange(_requirement, nullptr)) requirement->RemoveFollower({this, &RequirementWait::Check});
}

void RequirementWait::Check() {
    if (!_requirement || !_requirement->Evaluate()) return;
    // Ends the wait before calling back, so that the callback can start a new wait with Begin,
    // which End would otherwise cancel.
    End();
    Engine::Action<> callback = _callback;  // a copy, because the callback may destroy this object
    callback();
}

}  // namespace Orvo::Unlockables
