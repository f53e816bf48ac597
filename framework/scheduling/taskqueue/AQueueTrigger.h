#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/types/TypeFwd.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/loader/ILoadable.h"

namespace Orvo::TaskQueue {

// Starts a task queue, and says for how long it may go on. A kind listens to something and calls TryTrigger.
class AQueueTrigger : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<AQueueTrigger>& type);
    ~AQueueTrigger() override = default;

    Engine::Signal<AQueueTrigger&> TriggeredSignal;

    virtual void RegisterListeners() = 0;
    virtual void UnregisterListeners() = 0;
    // Names the services that must be there before it can listen.
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}
    // Asked before each task.
    virtual bool CheckContinuation() const { return Conditions::ConditionExtensions::TryEvaluate(_condition); }
    // What is to be seen waits meanwhile: he has opened something himself, or is on his way to another screen.
    virtual bool IsPlayerBusy() const { return false; }

protected:
    void TryTrigger() {
        if (Conditions::ConditionExtensions::TryEvaluate(_condition)) TriggeredSignal.Dispatch(*this);
    }

private:
    std::unique_ptr<Conditions::ICondition> _condition;
};

}  // namespace Orvo::TaskQueue
