/*
 * Runs task queues that open windows, and compares the open windows with what each kind of task
 * should allow. The fixture writes the queue definitions as JSON, and a queue starts either when
 * the menu's view is shown or by a direct call of TryStartExecution. Tasks move on only while the
 * tests run the application, so many checks depend on whether they come before or after a Run.
 */
#include "engine/tasks/FrameWaits.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/scheduling/timers/LocalTimerManager.h"
#include "framework/ui/tests/WindowTest.h"
#include "framework/ui/view/ViewIdentifier.h"
#include "framework/ui/window/AWindowAnimationController.h"

namespace Orvo::TaskQueue {
namespace {

// Stands in for a window animation whose closing takes three frames, which gives a test time to
// look at a window that is still closing.
class SlowClosing : public View::AWindowAnimationController {
public:
    static void Describe(Engine::TypeBuilder<SlowClosing>&) {}
    bool IsAnimating() const override { return false; }
    void SetToOpenedState() override {}
    void SetToClosedState() override {}
    void FinishAnimation() override {}
    Engine::Task<bool> AnimateOpen() override { co_return true; }
    Engine::Task<bool> AnimateClose() override {
        co_await Engine::Frames(3);
        co_return true;
    }
};
// Makes the type known to the engine by its name, so that the JSON of the window "slow" can list
// it as a component.
const Engine::Described<SlowClosing> describedClosing;

class TaskQueueWindowTest : public View::WindowTest {
protected:
    TaskQueueWindowTest() {
        AddWindow("news", R"("WindowController")");
        AddWindow("gift", R"("WindowController")");
        AddWindow("slow", R"("WindowController", "SlowClosing")");
        Start();
        Data::GlobalData::Instance()->Load();
        timers = &Engine::StageObject::Create("Timers").AddComponent<Timer::LocalTimerManager>();
    }
    // Takes the tasks as the inside of a JSON array, separated by commas. It also sets menu, whose
    // OnShow triggers the queue.
    TaskQueueDefinition& Queue(const std::string& tasks) {
        content.Write("menu.json", R"({"$type": "ViewIdentifier"})");
        // A test may make several queues, so each gets its own file: queue1, queue2 and so on.
        std::string id = fmt::format("queue{}", ++queueCount);
        content.Write(id + ".json",
                      R"({"$type": "TaskQueueDefinition", "triggers": [{"$type": "ViewVisibilityQueueTrigger", "view": "menu"}], "tasks": [)" +
                          tasks + "]}");
        auto& queue = *Engine::Assets::Load<TaskQueueDefinition>(id);
        queue.Initialize();
        menu = Engine::Assets::Load<View::ViewIdentifier>("menu");
        return queue;
    }
    // Runs the application before it looks, so a call also lets waiting tasks go on. Each ID is
    // followed by a space, as in "gift ", and no open window gives an empty string.
    std::string Opened() {
        Run();
        std::string ids;
        for (View::WindowDetail* window : windows->OpenedWindows()) ids += window->ID() + " ";
        return ids;
    }
    int queueCount = 0;
    View::ViewIdentifier* menu = nullptr;
    Timer::ITimerManager* timers = nullptr;
};

TEST_F(TaskQueueWindowTest, WindowsOpenInSequenceWhileTheMenuIsShown) {
    // The window with priority 2 is listed first but opens after the news, which has no priority
    // here. The task without a window must not hold up the others.
    auto& queue = Queue(R"({"$type": "WindowPopupTask", "windowDefinition": "data/gift", "priority": 2, "waitForCloseAnimation": true},
                           {"$type": "WindowPopupTask"}, {"$type": "WindowPopupTask", "windowDefinition": "data/news"})");
    EXPECT_EQ(Opened(), "");
    menu->OnShow();
    EXPECT_EQ(Opened(), "news ");
    windows->CloseAllWindows();
    EXPECT_EQ(Opened(), "gift ");
    windows->CloseAllWindows();
    Run();
    EXPECT_FALSE(queue.IsExecuting());

    menu->OnShow();
    EXPECT_EQ(Opened(), "news ");
    // The menu is hidden while the news is open, so closing the news must not bring up the gift as
    // it did in the first round.
    menu->OnHide();
    windows->CloseAllWindows();
    EXPECT_EQ(Opened(), "");
}

TEST_F(TaskQueueWindowTest, WindowsWaitUntilOpenWindowsAreClosed) {
    auto& queue = Queue(R"({"$type": "WindowPopupTask", "windowDefinition": "data/news"})");
    windows->OpenWindowOnRoot(&Definition("gift"));
    Run();
    menu->OnShow();
    EXPECT_EQ(Opened(), "gift ");
    windows->CloseAllWindows();
    EXPECT_EQ(Opened(), "news ");
    windows->CloseAllWindows();
    Run();
    EXPECT_FALSE(queue.IsExecuting());
}

TEST_F(TaskQueueWindowTest, TimeGatedWindowWaitsForItsTimer) {
    auto& queue = Queue(R"({"$type": "TimeGatedWindowPopupTask", "windowDefinition": "data/gift", "gateTimeSpan": "1.00:00:00", "timerId": "gift"})");
    // No timer may be left at the start, or the gate could be closed for the first window.
    timers->RemoveTimer("gift");
    menu->OnShow();
    EXPECT_EQ(Opened(), "gift ");
    windows->CloseAllWindowsImmediately();
    Run();
    queue.TryStartExecution();
    EXPECT_EQ(Opened(), "");
    // Showing the window has closed the gate, and only the end of the timer "gift" lets the queue
    // open it again.
    timers->ExpireActiveTimer("gift", false, true);
    queue.TryStartExecution();
    EXPECT_EQ(Opened(), "gift ");
}

TEST_F(TaskQueueWindowTest, SavesThatAOneTimeWindowWasShown) {
    content.Write("file.json", R"({"$type": "DataContainerDefinition", "uniqueFilePath": "progress"})");
    for (bool opens : {true, false}) {
        std::string id = opens ? "seen" : "missing";
        content.Write(id + ".json", fmt::format(R"({{"$type": "PersistentBoolVariable", "saveID": "{}", "dataContainerDefinition": "file"}})", id));
        auto& seen = *Engine::Assets::Load<Saving::PersistentBoolVariable>(id);
        Queue(fmt::format(R"({{"$type": "WindowPopUpTaskWithPersistentVariable", {} "persistentBoolVariable": "{}"}})",
                          opens ? R"("windowDefinition": "data/gift",)" : "", id))
            .TryStartExecution();
        // With a window, the variable is still false right after the start and becomes true by the
        // time the window has closed. Without a window there is nothing to wait for, so it is true
        // at once.
        EXPECT_EQ(seen.GetValue(), !opens);
        EXPECT_EQ(Opened(), opens ? "gift " : "");
        windows->CloseAllWindowsImmediately();
        EXPECT_TRUE(seen.GetValue());
    }
}

TEST_F(TaskQueueWindowTest, WaitsForAWindowThatIsClosing) {
    auto& queue = Queue(R"({"$type": "WaitForWindowClosingTask"})");
    windows->OpenWindowOnRoot(&Definition("slow"));
    Run();
    queue.TryStartExecution();
    // A window that is open but not closing does not keep the task waiting.
    EXPECT_FALSE(queue.IsExecuting());
    windows->CloseAllWindows();
    queue.TryStartExecution();
    // This check must come before the next Run, while the closing animation still has frames left.
    EXPECT_TRUE(queue.IsExecuting());
    Run();
    EXPECT_FALSE(queue.IsExecuting());
}

}  // namespace
}  // namespace Orvo::TaskQueue
