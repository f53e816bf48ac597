#pragma once

#include "engine/Fwd.h"
#include "engine/callbacks/Signal.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/loader/ILoadable.h"

namespace Orvo::TaskQueue {

// Starts a task queue and decides how long it may continue. Derived classes wait for an event, such as the opening of a menu, and then call
// TryTrigger.
class AQueueTrigger : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<AQueueTrigger>& type);
    ~AQueueTrigger() override = default;

    Engine::Signal<AQueueTrigger&> TriggeredSignal;

    virtual void RegisterListeners() = 0;
    virtual void UnregisterListeners() = 0;
    // Adds the services that must be registered before RegisterListeners is called.
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}
    // Returns whether the queue may continue. Called before each task, and in each frame while a task waits.
    virtual bool CheckContinuation() const { return Conditions::ConditionExtensions::TryEvaluate(_condition); }
    // Returns true while the player uses something else, such as another window. Tasks that are shown to the player wait until it returns false.
    virtual bool IsPlayerBusy() const { return false; }

protected:
    void TryTrigger() {
        if (Conditions::ConditionExtensions::TryEvaluate(_condition)) TriggeredSignal.Dispatch(*this);
    }

private:
    std::unique_ptr<Conditions::ICondition> _condition;
};

}  // namespace Orvo::TaskQueue
