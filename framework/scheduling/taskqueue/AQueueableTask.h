#pragma once

#include "engine/tasks/Task.h"
#include "engine/types/TypeFwd.h"
#include "framework/core/definitions/ICondition.h"

namespace Orvo::TaskQueue {

// Thrown by a task to end the whole run that it belongs to.
class InterruptQueueException : public std::exception {
public:
    const char* what() const noexcept override { return "The task queue was interrupted"; }
};

// One step of a task queue: opens a window, runs a tutorial, waits a moment. Designers place them, or code adds them.
class AQueueableTask : public std::enable_shared_from_this<AQueueableTask> {
public:
    static void Describe(Engine::TypeBuilder<AQueueableTask>& type);
    explicit AQueueableTask(int priority = 0) : _priority(priority) {}
    virtual ~AQueueableTask() = default;

    int Priority() const { return _priority; }  // the lowest comes first
    const Conditions::ICondition* Condition() const { return _condition.get(); }

    // Ends when the next task may have its turn.
    virtual Engine::Task<> Execute(std::stop_token cancellation) = 0;

    // Then it waits until the player has closed what he is looking at.
    virtual bool IsToBeSeen() const { return HasCooldown(); }
    // Shows something that he has to answer before he can go on, such as a window.
    virtual bool Interrupts() const { return HasCooldown(); }
    bool HasInterrupted() const { return _hasInterrupted || _cooldownSucceeded; }
    virtual bool HasCooldown() const { return false; }
    bool CooldownSucceeded() const { return _cooldownSucceeded; }

protected:
    int _priority;
    std::unique_ptr<Conditions::ICondition> _condition;
    bool _cooldownSucceeded = false;
    bool _hasInterrupted = false;  // in its last turn

private:
    friend class TaskQueueDefinition;
    bool _once = false;
};

// One that says when it has really shown something. Then its queue shows no other such task until its cooldown is over.
template <class Base>
class WithCooldown : public Base {
public:
    static void Describe(auto& type) { type.template Base<Base>(); }
    using Base::Base;
    bool HasCooldown() const override { return true; }

protected:
    void MarkCooldownSuccess() { this->_cooldownSucceeded = true; }
};

using AQueueableTaskWithCooldown = WithCooldown<AQueueableTask>;

}  // namespace Orvo::TaskQueue
