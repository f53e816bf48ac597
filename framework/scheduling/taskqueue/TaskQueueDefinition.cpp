/*
 * Runs the tasks of a queue one at a time after a trigger fires, and sets up all queues during
 * loading. A start marks the queue and its category as busy, adds a tutorial start blocker and
 * gives Run a sorted copy of the tasks. Run waits, checks and executes them in turn, and EndRun
 * takes back the marks and the blocker. The current trigger, the stop source and the flags on the
 * tasks carry the state between these steps.
 */
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"

#include "engine/content/AssetReview.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/TypeExtensions.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"
#include "framework/scheduling/taskqueue/ITutorialsManager.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::TaskQueue {

using Core::AGame;
using Tutorials::ITutorialsManager;

void TaskQueueDefinition::Initialize() {
    _isExecuting = false;
    // Drops the tasks that code has added so far; those in _tasks stay.
    _dynamicTasks.clear();
    for (const auto& trigger : _triggers) {
        if (!trigger) continue;
        trigger->RegisterListeners();
        trigger->TriggeredSignal.AddListener({this, &TaskQueueDefinition::OnTriggered});
    }
}

void TaskQueueDefinition::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    for (const auto& trigger : _triggers) {
        if (trigger) trigger->PopulateDependencies(dependencies);
    }
}

void TaskQueueDefinition::AddTask(TaskPtr task, bool once) {
    // The task must not be null. The flag is stored on the task itself, so adding the same object
    // again overwrites the earlier choice.
    task->_once = once;
    _dynamicTasks.push_back(std::move(task));
}

void TaskQueueDefinition::RemoveTask(const TaskPtr& task) {
    // Searches only the tasks added by code. A run in progress has its own copy of the list, so a
    // task removed here can still be executed in that run.
    auto found = std::ranges::find(_dynamicTasks, task);
    if (found != _dynamicTasks.end()) _dynamicTasks.erase(found);
}

void TaskQueueDefinition::OnTriggered(AQueueTrigger& trigger) {
    if (IsSuspended() || IsExecuting() || IsCategoryExecuting()) return;
    // Set before the start, because Run asks this trigger whether it may continue. A direct call
    // of TryStartExecution leaves it empty, and then no trigger limits the run.
    _currentTrigger = &trigger;
    TryStartExecution();
}

void TaskQueueDefinition::TryStartExecution() {
    if (IsSuspended()) return;
    if (IsExecuting()) return Debug::LogWarning(fmt::format("Attempt to start already running Task Queue: {}!", Name()));
    if (IsCategoryExecuting()) {
        return Debug::LogWarning(fmt::format("Attempt to start Task Queue from already running category: {} from {}!", Name(), _category->Name()));
    }
    // Marked as busy before Run, so that a trigger that fires during the first task is turned
    // away.
    _isExecuting = true;
    if (_category) _category->_currentExecutingTaskQueue = this;
    if (auto* tutorials = AGame::Service<ITutorialsManager>()) tutorials->PushStartBlocker();

    Tasks tasks = AllTasks();
    // The stable sort keeps the list order for equal priorities, with _tasks before the added
    // ones. Priorities 5, 0, 5 become 0, first 5, second 5.
    std::ranges::stable_sort(tasks, {}, [](const TaskPtr& task) { return task->Priority(); });
    Run(std::move(tasks));
}

// A stop source can't be reset after a stop request, so a new one is put in its place. Otherwise
// every later run would end before its first task.
void TaskQueueDefinition::CancelExecution() { std::exchange(_cancellation, {}).request_stop(); }

void TaskQueueDefinition::Resume() {
    // The first trigger in list order that allows it becomes the trigger of the new run.
    auto allowing = std::ranges::find_if(_triggers, [](const auto& trigger) { return trigger && trigger->CheckContinuation(); });
    if (allowing != _triggers.end()) OnTriggered(**allowing);
}

TaskQueueDefinition::Tasks TaskQueueDefinition::AllTasks() const {
    Tasks tasks = _tasks;
    tasks.insert(tasks.end(), _dynamicTasks.begin(), _dynamicTasks.end());
    std::erase(tasks, nullptr);
    return tasks;
}

static bool IsTutorialActive() {
    auto* tutorials = AGame::Service<ITutorialsManager>();
    return tutorials && tutorials->IsTutorialActive();
}

// The stop token isn't a parameter, because a coroutine with such a parameter is cancelled immediately, even in the middle of a task.
Engine::Task<> TaskQueueDefinition::Run(Tasks tasks) {
    std::stop_token cancellation = _cancellation.get_token();
    auto mayContinue = [&] { return !cancellation.stop_requested() && CanContinue(); };
    int interruptions = 0;
    for (const TaskPtr& task : tasks) {
        // With a limit of 1, once a task has interrupted the player, later tasks that may
        // interrupt are skipped, while the others are still executed.
        if (task->Interrupts() && _mostInterruptions > 0 && interruptions >= _mostInterruptions) continue;
        try {
            auto hasToWait = [&] {
                return IsTutorialActive() || (task->WaitsForOtherWindows() && _currentTrigger && _currentTrigger->IsPlayerBusy());
            };
            // The wait also ends when the run may not continue, so this is checked again before
            // the task's turn.
            if (hasToWait()) co_await Engine::While([&] { return hasToWait() && mayContinue(); });
            if (!mayContinue()) break;
            if (!TakeTurn(task)) continue;
            Engine::Task<> execution = task->Execute(cancellation);
            if (!execution.IsDone()) StartCooldown(task);  // already now, because the player may leave the game while a window is open
            co_await execution;
            if (task->HasInterrupted()) ++interruptions;
            // Called a second time for tasks that report success only while they are running or at
            // their end.
            StartCooldown(task);
        } catch (const Engine::Cancelled&) {
            break;
        } catch (const InterruptQueueException&) {
            break;
        } catch (const std::exception& error) {
            // Other errors are logged and the loop goes on, so one failing task doesn't hold up
            // those behind it.
            Debug::LogException(error, this);
        }
    }
    EndRun();
}

bool TaskQueueDefinition::CanContinue() const {
    // With a trigger this starts as false, so a check that fails with an exception inside Guarded
    // doesn't let the run continue.
    bool canContinue = !_currentTrigger;
    if (_currentTrigger) Engine::Guarded(Name(), [&] { canContinue = _currentTrigger->CheckContinuation(); });
    return canContinue;
}

bool TaskQueueDefinition::TakeTurn(const TaskPtr& task) {
    if (!Conditions::ConditionExtensions::TryEvaluate(task->Condition())) return false;
    // Task objects are used again in later runs, so the results of the last execution must be
    // cleared first.
    task->_hasInterrupted = task->_cooldownSucceeded = false;
    if (!task->HasCooldown()) {
        // Removed before execution, so the task doesn't come back even if it fails or is
        // cancelled. One with a cooldown stays until StartCooldown removes it.
        if (task->_once) RemoveTask(task);
        return true;
    }
    if (auto* timers = CooldownTimers(); timers && timers->IsTimerActive(_timerID)) return false;
    return true;
}

void TaskQueueDefinition::EndRun() {
    _isExecuting = false;
    _currentTrigger = nullptr;
    if (_category) _category->Initialize();
    // Balances the blocker added by TryStartExecution. It comes last because removing the last
    // blocker can start a waiting tutorial, and by then the queue is already marked as free.
    if (auto* tutorials = AGame::Service<ITutorialsManager>()) tutorials->PopStartBlocker();
#ifdef VERBOSE
    LogCooldown();
#endif
}

Timer::ITimerManager* TaskQueueDefinition::CooldownTimers() const {
    // Both an ID and a positive duration are needed. With an ID and a duration of 0 the result is
    // null, and tasks with a cooldown are then executed without a pause.
    return _timerID.empty() || _cooldownDuration <= 0 ? nullptr : AGame::Service<Timer::ITimerManager>();
}

void TaskQueueDefinition::StartCooldown(const TaskPtr& task) {
    auto* timers = CooldownTimers();
    // Without reported success no timer starts, and a task added with `once` stays in the queue
    // for another try.
    if (!timers || !task->CooldownSucceeded()) return;
    timers->CreateTimer(_timerID, _cooldownDuration);
    if (task->_once) RemoveTask(task);
}

void TaskQueueDefinition::LogCooldown() const {
    auto* timers = CooldownTimers();
    std::optional<TimeSpan> remaining = timers ? timers->GetRemainingTimeSpan(_timerID) : std::nullopt;
    std::string next = "cooldown not active; tasks available now. ", eta = "ETA now";
    if (remaining && *remaining > TimeSpan::zero()) {
        std::string span = ToText(*remaining), end = (Timer::TimerUtils::UtcNow() + *remaining).ToText();
        next = fmt::format("next availability in {} (at {} UTC). ", span, end);
        eta = fmt::format("ETA {} / {} UTC", span, end);
    }
    std::string tasks;
    for (const TaskPtr& task : AllTasks()) {
        if (task->HasCooldown()) tasks += fmt::format("{}{} ({})", tasks.empty() ? "" : ", ", Core::TypeExtensions::GetTypeName(task.get()), eta);
    }
    if (tasks.empty()) return;
    Debug::Log(fmt::format("[TaskQueueDefinition] Cooldown overview after finishing queue '{}': {}Tasks with cooldown → {}", Name(), next, tasks));
}

// Ends all queues before a soft reboot destroys the services that they use.
static const Core::ExecuteOnReboot cancelQueues(Core::RebootPhase::ScreensUnload - 100, [] {
    auto* provider = TaskQueueDefinitionProvider::HasInstance() ? TaskQueueDefinitionProvider::Instance() : nullptr;
    if (!provider) return;
    for (const auto& queue : provider->GetDefinitions()) {
        if (queue) queue->CancelExecution();
    }
});

static TaskQueueDefinitionProvider* GetProvider(const TaskQueueInitializer* initializer) {
    auto* provider = TaskQueueDefinitionProvider::Instance();
    if (!provider) Debug::LogError(Core::Log::I(initializer) + "TaskQueueDefinitionProvider not found!");
    return provider;
}

Engine::Task<> TaskQueueInitializer::Load(Loader::ProgressCallback) {
    auto* provider = GetProvider(this);
    if (!provider) co_return;
    // All categories are reset before any queue listens. Queues can share a category, and a reset
    // after one of them had started would erase its busy mark.
    for (const auto& queue : provider->GetDefinitions()) {
        if (queue && queue->Category()) queue->Category()->Initialize();
    }
    for (const auto& queue : provider->GetDefinitions()) {
        if (queue) queue->Initialize();
    }
}

Loader::ServiceTypes TaskQueueInitializer::GetDependencies() const {
    Loader::ServiceTypes dependencies;
    auto* provider = GetProvider(this);
    if (!provider) return dependencies;
    for (const auto& queue : provider->GetDefinitions()) {
        // Collected from the triggers, because Load calls their RegisterListeners, which needs
        // these services.
        if (queue) queue->PopulateDependencies(dependencies);
    }
    return dependencies;
}

void AQueueTrigger::Describe(Engine::TypeBuilder<AQueueTrigger>& type) { type.Field<&AQueueTrigger::_condition>(); }
void TaskQueueDefinition::Describe(Engine::TypeBuilder<TaskQueueDefinition>& type) {
    using Self = TaskQueueDefinition;
    type.Base<AUniqueDefinition>();
    type.Fields<&Self::_tasks, &Self::_timerID, &Self::_cooldownDuration, &Self::_mostInterruptions>();
    type.Field<&Self::_triggers>();
    type.Field<&Self::_category>();
}
static const Engine::Described<TaskQueueCategoryDefinition, TaskQueueDefinitionProvider, TaskQueueInitializer> described;

static const Engine::Reviewed<TaskQueueDefinition> reviewedQueue([](const TaskQueueDefinition& queue, Engine::AssetReview& review) {
    if (!queue.Category()) review.Report("The queue never starts. Set its category.", "category");
    if (queue.Triggers().empty()) review.Report("The queue never starts. Set at least one trigger.", "triggers");
    // True if exactly one of the two is set. An ID with duration 0 gives false != true and is
    // reported; both set gives false != false and passes.
    if (queue.TimerID().empty() != (queue.CooldownDuration() <= 0))
        review.Report("The queue has no pause. Set both timerID and cooldownDuration, or neither.", "cooldownDuration");
});

}  // namespace Orvo::TaskQueue
