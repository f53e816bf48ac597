#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/core/game/Subscriptions.h"

namespace Orvo::Unlockables {

struct RequirementState {
    bool isMet = false;
    float progress = 0;  // from 0 to 1

    static RequirementState Of(bool isMet) { return {isMet, isMet ? 1.f : 0.f}; }
};

// A condition that notifies its followers of changes. A new follower isn't notified of the current state, so it must evaluate the requirement
// first.
class IRequirement : public virtual Conditions::ICondition {
public:
    // Adds a function that is called when the result may have changed. While there are followers, the requirement listens to its sources: all values
    // and events that can change its result. Adding the same follower twice has no further effect.
    void AddFollower(const Engine::Action<>& follower);
    void RemoveFollower(const Engine::Action<>& follower);
    // Adds a follower. It is removed automatically when the `subscriptions` end.
    void AddFollower(const Engine::Action<>& follower, Core::Subscriptions& subscriptions);

    // Dispatched if a source has changed. The result can still be the same.
    virtual Engine::Signal<>& StateChangedSignal() = 0;
    // Start and stop observing the sources. Called automatically when the first follower is added and when the last one is removed.
    virtual void RegisterListeners() = 0;
    virtual void UnregisterListeners() = 0;

    // Evaluates the requirement and returns its current state. Works even if there are no followers.
    virtual RequirementState EvaluateState() const = 0;
    bool Evaluate() const override { return EvaluateState().isMet; }

private:
    Engine::ListenerList _followers;
};

}  // namespace Orvo::Unlockables
