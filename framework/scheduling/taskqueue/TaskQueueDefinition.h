#pragma once

#include "framework/saving/ADefinitionsProvider.h"
#include "framework/scheduling/Fwd.h"
#include "framework/scheduling/taskqueue/AQueueTrigger.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"

namespace Orvo::TaskQueue {

// Groups queues. Only one queue of a category runs at a time.
class TaskQueueCategoryDefinition : public Data::AUniqueDefinition {
public:
    void Initialize() { _currentExecutingTaskQueue = nullptr; }
    bool IsExecuting() const { return bool(_currentExecutingTaskQueue); }
    TaskQueueDefinition* CurrentExecutingTaskQueue() const { return _currentExecutingTaskQueue.Get(); }

private:
    friend class TaskQueueDefinition;
    Engine::Ref<TaskQueueDefinition> _currentExecutingTaskQueue;
};

// Shows things to the player one at a time. When a trigger fires, for example because the main menu opens, the tasks are executed in order
// while the trigger allows it.
//
//     _mainMenuQueue->AddTask(std::make_shared<RateAppTask>(), true);  // executed in the next run
class TaskQueueDefinition : public Data::AUniqueDefinition {
public:
    using TaskPtr = std::shared_ptr<AQueueableTask>;
    static void Describe(Engine::TypeBuilder<TaskQueueDefinition>& type);

    void Initialize();
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const;

    // Adds a task. If `once` is true, the task is removed when it is executed or, if it has a cooldown, when the cooldown starts.
    void AddTask(TaskPtr task, bool once);
    void RemoveTask(const TaskPtr& task);

    void TryStartExecution();
    bool IsExecuting() const { return _isExecuting; }
    // Starts no further task in this run, and requests the current task to stop.
    void CancelExecution();
    // Starts the queue again after it was interrupted, if one of its triggers still allows it.
    void Resume();
    // Prevents the queue from starting. Each call of PushSuspend must be ended by one call of PopSuspend.
    void PushSuspend() { ++_suspendCount; }
    void PopSuspend() { _suspendCount = std::max(0, _suspendCount - 1); }
    bool IsSuspended() const { return _suspendCount > 0; }

    TaskQueueCategoryDefinition* Category() const { return _category.Get(); }
    const std::vector<std::shared_ptr<AQueueTrigger>>& Triggers() const { return _triggers; }
    const std::string& TimerID() const { return _timerID; }
    float CooldownDuration() const { return _cooldownDuration; }

protected:
    void PlayModeEnded() override { CancelExecution(); }

private:
    using Tasks = std::vector<TaskPtr>;

    void OnTriggered(AQueueTrigger& trigger);
    bool IsCategoryExecuting() const { return _category && _category->IsExecuting(); }
    Tasks AllTasks() const;
    Engine::Task<> Run(Tasks tasks);
    bool CanContinue() const;
    bool TakeTurn(const TaskPtr& task);
    void EndRun();

    Timer::ITimerManager* CooldownTimers() const;
    void StartCooldown(const TaskPtr& task);
    void LogCooldown() const;

    Engine::Ref<TaskQueueCategoryDefinition> _category;
    std::vector<std::shared_ptr<AQueueTrigger>> _triggers;
    Tasks _tasks;
    std::string _timerID;
    float _cooldownDuration = 0;  // in seconds; during this time the queue executes no other task with a cooldown
    // Highest number of tasks that may interrupt the player in one run of the queue; further ones wait for the next run; 0 means no limit.
    int _mostInterruptions = 0;

    Tasks _dynamicTasks;
    Engine::Ref<AQueueTrigger> _currentTrigger;
    bool _isExecuting = false;
    int _suspendCount = 0;
    std::stop_source _cancellation;
};

// Lists all task queues.
class TaskQueueDefinitionProvider : public Data::DefinitionsProvider<TaskQueueDefinition, TaskQueueDefinitionProvider> {};

// Registers the triggers of all queues during the boot.
class TaskQueueInitializer : public Loader::ILoadable, public Loader::IDependencyOwner {
public:
    Engine::Task<> Load(Loader::ProgressCallback progressCallback) override;
    Loader::ServiceTypes GetDependencies() const override;
};

}  // namespace Orvo::TaskQueue
