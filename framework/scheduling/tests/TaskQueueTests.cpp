/*
 * Runs queues of recording tasks and checks which of them run, in which order, and what stops or
 * delays them. Queues are built from JSON written by the test, and tasks append their names to the
 * global `ran`. Trigger fires the queue's trigger and takes what has run within that call, so a
 * task that doesn't wait shows up at once, while a waiting one needs Frames to go on. A fake
 * tutorials manager records started tutorials in the same string and counts the start blockers
 * that the queues push.
 */
#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/types/Type.h"
#include "framework/scheduling/taskqueue/ITutorialsManager.h"
#include "framework/scheduling/taskqueue/QueueableTasks.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/scheduling/tests/TimerFixture.h"

namespace Orvo::TaskQueue {
namespace {

using namespace std::chrono_literals;

std::string ran;

// Records its execution, waits while `waits` is true, and then runs a function of the test.
template <class Base>
class Step : public Base {
public:
    Step(std::string name, int priority, std::function<void()> then = nullptr) : Base(priority), _name(std::move(name)), _then(std::move(then)) {}
    Engine::Task<> Execute(std::stop_token cancellation) override {
        ran += _name;
        if constexpr (std::is_same_v<Base, AQueueableTaskWithCooldown>) {
            // Marked before the wait, so that the cooldown also starts for a task that is
            // cancelled while it waits.
            if (succeeds) this->MarkCooldownSuccess();
        }
        while (waits) co_await Engine::NextFrame();
        if (_then) _then();
    }
    void SetCondition(std::unique_ptr<Conditions::ICondition> condition) { this->_condition = std::move(condition); }
    bool waits = false, succeeds = true;

private:
    std::string _name;
    std::function<void()> _then;
};
using PlainStep = Step<AQueueableTask>;
using CooldownStep = Step<AQueueableTaskWithCooldown>;

class Switch : public Conditions::ICondition {
public:
    // Keeps a reference, so the variable has to outlive the condition.
    explicit Switch(bool& isOn) : _isOn(isOn) {}
    bool Evaluate() const override { return _isOn; }

private:
    bool& _isOn;
};

bool mayGoOn;
class ManualTrigger : public AQueueTrigger {
public:
    static void Describe(Engine::TypeBuilder<ManualTrigger>& type) { type.Base<AQueueTrigger>(); }
    // The queue creates its trigger from JSON, so the test gets hold of it only here. The trigger
    // registered last wins.
    void RegisterListeners() override { registered = this; }
    void UnregisterListeners() override {}
    bool CheckContinuation() const override { return mayGoOn; }
    void Fire() { TryTrigger(); }
    static inline ManualTrigger* registered = nullptr;
};
const Engine::Described<ManualTrigger> describedTrigger;

class StepList : public Tutorials::ATutorialStepList {
public:
    std::string AnalyticsID() const override { return "id of " + Name(); }
    bool IsReadyToStart() const override { return isReady; }
    static void Describe(Engine::TypeBuilder<StepList>&) {}
    bool isReady = true;
};
const Engine::Described<StepList> describedStepList;

class TutorialsManager : public Tutorials::ITutorialsManager, public Engine::Tracked {
public:
    bool IsTutorialActive() const override { return active; }
    Tutorials::ATutorialStepList* CurrentTutorialStepList() const override { return active; }
    // Searches the record of what has run, so a test can mark a tutorial as begun by writing its
    // name into `ran`.
    bool HasBegun(const Tutorials::ATutorialStepList& stepList) const override { return ran.find(stepList.Name()) != std::string::npos; }
    bool TryStartTutorialIfReady(Tutorials::ATutorialStepList* stepList, Engine::Action<>, bool ignoreStartBlockers) override {
        // A running queue holds a start blocker itself. Its tutorial task can therefore start a
        // tutorial only if it asks to ignore blockers.
        if (!ignoreStartBlockers) return false;
        ran += stepList->Name();
        active = stepList;
        return true;
    }
    void PushStartBlocker() override { ++blockers; }
    void PopStartBlocker() override { --blockers; }
    void End() {
        // Cleared before the signal, so that listeners find no active tutorial.
        active = nullptr;
        TutorialDeactivated.Dispatch();
    }
    Tutorials::ATutorialStepList* active = nullptr;
    int blockers = 0;
};

class TaskQueueTest : public Timer::TimerFixture {
protected:
    // The member initialisers run first, so `queue` is already initialised when the tutorials
    // manager is registered.
    TaskQueueTest() {
        ran = "";
        mayGoOn = true;
        Core::AGame::RegisterService<Tutorials::ITutorialsManager>(&tutorials);
    }
    // The listener writes to `logged` through `this`, so it must be gone before the members are.
    ~TaskQueueTest() override { Engine::Log::RemoveListener(_logListener); }

    template <class T>
    T& Asset(const std::string& name, const std::string& json) {
        Engine::WriteFile(folder / "content" / (name + ".json"), json);
        return *Engine::Assets::Load<T>(name);
    }
    // The fields follow a comma in the JSON object, so they must not be empty.
    TaskQueueDefinition& Queue(const std::string& name, const std::string& fields) {
        auto& queue = Asset<TaskQueueDefinition>(name, R"({"$type": "TaskQueueDefinition", )" + fields + "}");
        queue.Initialize();
        return queue;
    }
    template <class Task = PlainStep>
    std::shared_ptr<Task> Add(std::string name, int priority, bool once = false, std::function<void()> then = nullptr) {
        auto task = std::make_shared<Task>(std::move(name), priority, std::move(then));
        queue.AddTask(task, once);
        return task;
    }
    std::string Trigger() {
        ManualTrigger::registered->Fire();
        return Take();
    }
    std::string Take() { return std::exchange(ran, ""); }

    TutorialsManager tutorials;
    TaskQueueDefinition& queue = Queue("queue", R"("triggers": [{"$type": "ManualTrigger"}], "timerID": "cooldown", "cooldownDuration": 60)");
    std::string logged;

private:
    int _logListener = Engine::Log::AddListener([this](const Engine::LogEntry& entry) {
        if (entry.level >= Engine::LogLevel::Error) logged += entry.text + "\n";
    });
};

TEST_F(TaskQueueTest, RunsTasksByPriorityAndContinuesAfterErrors) {
    Add("c", 2);
    Add("d", 2, true, [] { throw std::runtime_error("On purpose"); });
    Add("e", 2);
    // The lowest possible priority must still sort first, which fails if priorities are compared
    // by subtraction, as that overflows.
    Add("a", std::numeric_limits<int>::min());
    EXPECT_EQ(Trigger(), "acde");
    EXPECT_NE(logged.find("On purpose"), std::string::npos);
    // "d" was to run once. It is gone although it threw, while the other tasks stay queued for the
    // next run.
    EXPECT_EQ(Trigger(), "ace");
    Add("b", 1, false, [] { throw InterruptQueueException(); });
    // InterruptQueueException ends the whole run, unlike the other error above, so "c" and "e"
    // don't follow. The start blocker is still released.
    EXPECT_EQ(Trigger(), "ab");
    EXPECT_FALSE(queue.IsExecuting());
    EXPECT_EQ(tutorials.blockers, 0);
}

TEST_F(TaskQueueTest, KeepsATaskQueuedWhileItsConditionIsFalse) {
    bool isOn = false;
    Add("a", 0, true)->SetCondition(std::make_unique<Switch>(isOn));
    EXPECT_EQ(Trigger(), "");
    isOn = true;
    EXPECT_EQ(Trigger(), "a");
    EXPECT_EQ(Trigger(), "");
}

TEST_F(TaskQueueTest, StopsAfterTheCurrentTaskIfItMayNotContinue) {
    auto first = Add("a", 0);
    Add("b", 1);
    first->waits = true;
    EXPECT_EQ(Trigger(), "a");
    // A trigger during a run starts no second one.
    EXPECT_EQ(Trigger(), "");
    EXPECT_EQ(tutorials.blockers, 1);
    mayGoOn = false;
    Frames(2);
    // The trigger is asked only between two tasks, so the current task may finish first. After
    // that "b" is left out.
    EXPECT_TRUE(queue.IsExecuting());
    first->waits = false;
    Frames(1);
    EXPECT_FALSE(queue.IsExecuting());
    EXPECT_EQ(Take(), "");

    mayGoOn = first->waits = true;
    EXPECT_EQ(Trigger(), "a");
    queue.CancelExecution();
    EXPECT_FALSE(queue.IsExecuting());
    first->waits = false;
    EXPECT_EQ(Trigger(), "ab");
    queue.PushSuspend();
    queue.PushSuspend();
    queue.PopSuspend();
    EXPECT_EQ(Trigger(), "");
    // One suspension is left, so two of these calls have nothing to release. They must not
    // unbalance the count and keep the queue from running.
    for (int i = 0; i < 3; ++i) queue.PopSuspend();
    EXPECT_EQ(Trigger(), "ab");
}

TEST_F(TaskQueueTest, TasksThatShowWindowsShareACooldown) {
    auto first = Add<CooldownStep>("a", 0);
    first->succeeds = false;
    Add<CooldownStep>("b", 1, true);
    Add<CooldownStep>("c", 2);
    Add("d", 3);
    // "a" reports no success and starts no cooldown, so "b" still runs. Its success blocks "c",
    // but not "d", which has no cooldown.
    EXPECT_EQ(Trigger(), "abd");
    EXPECT_EQ(Trigger(), "d");
    Pass(61s);
    // The 60 seconds are over. "b" ran once and is gone, so now "c" gets its turn.
    EXPECT_EQ(Trigger(), "acd");
}

TEST_F(TaskQueueTest, ACooldownStartsEvenIfTheTaskIsCancelled) {
    Add<CooldownStep>("a", 0)->waits = true;
    EXPECT_EQ(Trigger(), "a");
    queue.CancelExecution();
    EXPECT_EQ(Trigger(), "");
}

TEST_F(TaskQueueTest, DefersTasksOverTheInterruptionLimitToTheNextRun) {
    auto& greetings = Queue("greetings", R"("mostInterruptions": 2)");
    std::vector<std::shared_ptr<CooldownStep>> windows;
    for (const char* name : {"a", "b", "c"}) greetings.AddTask(windows.emplace_back(std::make_shared<CooldownStep>(name, 0)), false);
    greetings.AddTask(std::make_shared<PlainStep>("d", 0), false);
    greetings.TryStartExecution();
    // "a" and "b" use up the two interruptions and "c" is put off. "d" is no window and runs in
    // spite of the limit.
    EXPECT_EQ(Take(), "abd");
    windows[0]->succeeds = false;  // simulates that "a" has shown no window, so it doesn't count as an interruption
    greetings.TryStartExecution();
    EXPECT_EQ(Take(), "abcd");
}

TEST_F(TaskQueueTest, OnlyOneQueueOfACategoryRuns) {
    auto& category = Asset<TaskQueueCategoryDefinition>("category", R"({"$type": "TaskQueueCategoryDefinition"})");
    auto& first = Queue("first", R"("category": "category")");
    auto& second = Queue("second", R"("category": "category")");
    for (TaskQueueDefinition* queue : {&first, &second}) {
        auto task = std::make_shared<PlainStep>(queue->Name(), 0);
        task->waits = true;
        queue->AddTask(task, false);
        // The second call has no effect, because the waiting task of the first queue occupies the
        // category.
        queue->TryStartExecution();
    }
    EXPECT_EQ(Take(), "first");
    EXPECT_EQ(category.CurrentExecutingTaskQueue(), &first);
    first.CancelExecution();
    EXPECT_FALSE(category.IsExecuting());
    // The queue has to be started again, since its refused start isn't made up for when the
    // category becomes free.
    second.TryStartExecution();
    EXPECT_EQ(Take(), "second");
}

TEST_F(TaskQueueTest, WaitsForAnActiveTutorialAndRunsTutorialTasks) {
    auto& early = Asset<StepList>("early", R"({"$type": "StepList"})");
    Asset<StepList>("late", R"({"$type": "StepList"})");
    tutorials.active = &early;
    Add("a", 0);
    EXPECT_EQ(Trigger(), "");
    // The trigger fired in vain during the tutorial, but it was remembered: the queue starts in
    // the next frame without another trigger.
    tutorials.End();
    Frames(1);
    EXPECT_EQ(Take(), "a");

    auto& lessons = Queue("lessons", R"("tasks": [{"$type": "TutorialTask", "presets": ["early", "late"]}, {"$type": "WaitForFramesTask"}])");
    lessons.TryStartExecution();
    Frames(1);
    EXPECT_EQ(Take(), "early");
    Frames(3);
    // Leaves "late" as the one tutorial that is ready.
    early.isReady = false;
    tutorials.End();
    Frames(2);
    EXPECT_EQ(Take(), "late");
    tutorials.End();
    // The second task of the queue still waits for a frame.
    EXPECT_TRUE(lessons.IsExecuting());
    Frames(1);
    EXPECT_FALSE(lessons.IsExecuting());

    early.isReady = true;
    auto& later = Queue("later", R"("tasks": [{"$type": "TutorialTask", "presets": ["early"], "onlyNew": true}])");
    // Makes HasBegun return true. "early" is ready again, so only `onlyNew` can be the reason to
    // skip it.
    ran = "early";
    later.TryStartExecution();
    Frames(2);
    EXPECT_FALSE(later.IsExecuting()) << "A tutorial that was already shown is skipped";
    early.isReady = false;

    lessons.TryStartExecution();
    // Becomes active after the queue has started but before its task starts "late", so the two
    // tutorials collide.
    tutorials.active = &early;
    Frames(2);
    EXPECT_NE(logged.find("Cannot start tutorial 'id of late' (asset 'late') because another tutorial 'id of early' (asset 'early')"),
              std::string::npos);
}

}  // namespace
}  // namespace Orvo::TaskQueue
