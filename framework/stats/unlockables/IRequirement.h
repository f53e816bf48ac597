#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/definitions/ICondition.h"

namespace Orvo::Unlockables {

struct RequirementState {
    bool isMet = false;
    float progress = 0;  // from 0 to 1

    static RequirementState Of(bool isMet) { return {isMet, isMet ? 1.f : 0.f}; }
};

// A condition that can be watched. Whoever cares registers its listeners, listens to the signal and looks at once; when
// it stops caring it takes both back. No count is kept, so the calls go in pairs.
class IRequirement : public virtual Conditions::ICondition {
public:
    // Something it depends on has changed. The answer may still be the same.
    virtual Engine::Signal<>& StateChangedSignal() = 0;
    virtual void RegisterListeners() = 0;
    virtual void UnregisterListeners() = 0;

    // Can be asked at any time and always looks again.
    virtual RequirementState EvaluateState() const = 0;
    bool Evaluate() const override { return EvaluateState().isMet; }
};

}  // namespace Orvo::Unlockables
