#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/definitions/ICondition.h"

namespace Orvo::Unlockables {

struct RequirementState {
    bool isMet = false;
    float progress = 0;  // from 0 to 1

    static RequirementState Of(bool isMet) { return {isMet, isMet ? 1.f : 0.f}; }
};

// A condition that can be followed. A follower is notified of changes only, so it evaluates the requirement once at the start.
class IRequirement : public virtual Conditions::ICondition {
public:
    // The requirement listens to its sources from its first follower to its last. Adding one twice counts once.
    void AddFollower(const Engine::Action<>& follower);
    void RemoveFollower(const Engine::Action<>& follower);

    // Something it depends on has changed. The answer may still be the same.
    virtual Engine::Signal<>& StateChangedSignal() = 0;
    // Begin and end listening to the sources. Called for the followers; no count is kept.
    virtual void RegisterListeners() = 0;
    virtual void UnregisterListeners() = 0;

    // Can be asked at any time and always looks again.
    virtual RequirementState EvaluateState() const = 0;
    bool Evaluate() const override { return EvaluateState().isMet; }

private:
    Engine::ListenerList _followers;
};

}  // namespace Orvo::Unlockables
