#pragma once

#include "engine/Fwd.h"
#include "engine/tasks/Task.h"
#include "framework/core/definitions/ICondition.h"

namespace Orvo::TaskQueue {

// Thrown by a task to end the current run of its queue.
class InterruptQueueException : public std::exception {
public:
    const char* what() const noexcept override { return "The task queue was interrupted"; }
};

// A step of a task queue, for example opening a window, running a tutorial or waiting. Added by designers or by code.
class AQueueableTask : public std::enable_shared_from_this<AQueueableTask> {
public:
    static void Describe(Engine::TypeBuilder<AQueueableTask>& type);
    explicit AQueueableTask(int priority = 0) : _priority(priority) {}
    virtual ~AQueueableTask() = default;

    int Priority() const { return _priority; }  // tasks with a lower number are executed first
    const Conditions::ICondition* Condition() const { return _condition.get(); }

    // Executes the task. The next one starts when the returned task has ended.
    virtual Engine::Task<> Execute(std::stop_token cancellation) = 0;

    // If true, the task waits until the player has closed other windows.
    virtual bool WaitsForOtherWindows() const { return HasCooldown(); }
    // If true, the task shows something that the player must answer before continuing, such as a window.
    virtual bool Interrupts() const { return HasCooldown(); }
    bool HasInterrupted() const { return _hasInterrupted || _cooldownSucceeded; }
    virtual bool HasCooldown() const { return false; }
    bool CooldownSucceeded() const { return _cooldownSucceeded; }

protected:
    int _priority;
    std::unique_ptr<Conditions::ICondition> _condition;
    bool _cooldownSucceeded = false;
    bool _hasInterrupted = false;  // true if the task interrupted the player when it was last executed

private:
    friend class TaskQueueDefinition;
    bool _once = false;
};

// Adds a cooldown to a task. If the task calls MarkCooldownSuccess, its queue executes no task with a cooldown until the cooldown has ended.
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
