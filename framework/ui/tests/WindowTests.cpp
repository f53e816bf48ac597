/*
 * Tests the life of a window in the manager: loading, opening, covering others, closing, pooling
 * and failing, also when callbacks interfere on the way. Dialog writes the names of its hooks into
 * the shared text received and runs the function that a test has stored under that name. Events of
 * the manager are added with an exclamation mark and answers with an equals sign, so a test can
 * compare the whole order as one string. SlowAnimation holds a window in Opening or Closing until
 * the test settles its completion. The Windows fixture clears the shared text and hooks before it
 * loads anything.
 */
#include <random>

#include "engine/Screen.h"
#include "engine/content/AssetLoading.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "framework/core/game/GameRebootUtility.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "framework/ui/tests/WindowTest.h"
#include "framework/ui/window/AWindowAnimationController.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowSequenceAction.h"

namespace Orvo::View {
namespace {

using WindowState = WindowDetail::WindowState;

// The events of all windows, in the order in which they were sent.
std::string received;
// Functions that a test runs in the hooks of a window, for example to throw or to open another window.
std::map<std::string, std::function<void()>> hooks;
// The window whose hook ran last. Hooks get no arguments, so one that wants to destroy its own
// window finds it here.
Engine::Component* speaking = nullptr;

// A window with a number as its context that reports its hooks. Names given to RunHook appear in
// received, whereas those given straight to Run, such as "focus" or "covered", call their function
// without leaving a trace in the text.
class Dialog : public WindowController<int> {
public:
    static void Describe(Engine::TypeBuilder<Dialog>& type) { type.Base<BaseWindowController>(); }

protected:
    void PrepareToOpenWindow(const int& number) override { RunHook(fmt::format("prepare{}", number)); }
    // Used when a window is opened without a context, which is why the expected texts say
    // "prepare0".
    Core::Param DefaultContext() const override { return 0; }
    void OnWindowOpening() override { RunHook("opening"); }
    void OnWindowOpened() override { RunHook("opened"); }
    void OnWindowReady() override { RunHook("ready"); }
    void OnWindowClosing() override {
        RunHook("closing");
        // Asks for the context during the closing too, which is also reached by windows whose
        // context had the wrong type or whose preparation threw.
        CurrentContext();
    }
    // A window that was merely loaded ahead gets this call as well. It is logged as "loaded" to
    // tell it from a real closing.
    void OnWindowClosed(bool onPreload) override { RunHook(onPreload ? "loaded" : "closed"); }
    void OnWindowWillBeDestroyed() override { RunHook("end"); }
    void OnShow() override { RunHook("show"); }
    void OnHide() override { RunHook("hide"); }
    void OnWindowFocusChange(bool) override { Run("focus"); }
    void OnWindowOccludedChange(bool) override { Run("covered"); }
    void ShowWindow() override { Run("appear"); }
    void HideWindow() override { Run("disappear"); }

private:
    void RunHook(const std::string& name) {
        received += name + " ";
        Run(name);
    }
    void Run(const std::string& name) {
        speaking = this;
        if (auto hook = hooks.find(name); hook != hooks.end()) hook->second();
    }
};
const Engine::Described<Dialog> describedDialog;

// An animation that the test completes or lets fail.
class SlowAnimation : public AWindowAnimationController {
public:
    static void Describe(Engine::TypeBuilder<SlowAnimation>&) {}
    // Shared by all instances and replaced with each animation that starts, so settling it affects
    // the one that started last.
    static inline Engine::Completion<bool> running;

    bool IsAnimating() const override { return _isAnimating; }
    void SetToOpenedState() override { received += "jumpOpen "; }
    void SetToClosedState() override { received += "jumpClosed "; }
    Engine::Task<bool> AnimateOpen() override { return Play(); }
    Engine::Task<bool> AnimateClose() override { return Play(); }
    void FinishAnimation() override { running.Set(true); }

private:
    Engine::Task<bool> Play() {
        running = {};
        _isAnimating = true;
        // The destructor clears the flag on every way out of the coroutine, also when the awaited
        // completion fails and co_await throws.
        struct End {
            bool& flag;
            ~End() { flag = false; }
        } end{_isAnimating};
        co_return co_await running;
    }
    bool _isAnimating = false;
};
const Engine::Described<SlowAnimation> describedAnimation;

// The IDs stand for different ways to live: quick is loaded on demand, slow also waits for its
// animation, kept is preloaded, and asleep is stored and inactive while pooled. The window
// question has an animation and a button that closes it, and broken lacks a window controller, so
// it can't be loaded.
class Windows : public WindowTest {
protected:
    Windows() {
        received.clear();
        hooks.clear();
        AddWindow("quick", R"("Dialog")");
        AddWindow("slow", R"("Dialog", "SlowAnimation")");
        AddWindow("kept", R"("Dialog")", "", R"("preloadSetting": "Preload", )");
        AddWindow("asleep", R"("Dialog")", "", R"("preloadSetting": "LoadAndStore", "poolingBehaviour": "Deactivate", )");
        AddWindow("question", R"("Dialog", "SlowAnimation", "Image")",
                  R"({"name": "Yes", "components": ["RectTransform", "Image", "Button", "CloseWindowButton"]})");
        AddWindow("broken", R"("CanvasGroup")", "", R"("preloadSetting": "Preload", )");
        Start();
        windows->WindowEventSignal.AddListener([](WindowEventType type, WindowDetail*) { received += "!" + Engine::EnumText(type) + " "; });
        // Discards what the preloading in Start has logged, so that each test begins with an empty
        // text.
        Received();
    }
    // The callback logs the answer when the window closes: "=3 " for the number 3, and "=-1 " if
    // there was no number.
    WindowDetail& Open(const std::string& id, Core::Param context = {}) {
        WindowDetail& window = *Definition(id).OpenWindow(context, [](const WindowReturnData& data) {
            auto* number = data.TryCastResult<int>();
            received += fmt::format("={} ", number ? *number : -1);
        });
        Run();
        return window;
    }
    // Taking the text also empties it, so each call returns what was logged since the last one.
    std::string Received() { return std::exchange(received, ""); }
    // Checks that no window is left open and that the player can use the main view.
    void ExpectMainView(const std::string& after) {
        EXPECT_TRUE(windows->OpenedWindows().empty()) << after;
        EXPECT_EQ(windows->WindowDetailInFocus(), nullptr) << after;
        EXPECT_FALSE(windows->ViewOccluded()) << after;
        EXPECT_TRUE(windows->BottomUI()->GetComponent<Engine::Canvas>()->IsEnabled()) << after;
        for (const auto& object : windows->MainUI()->GetObject().Children()) {
            // Pooled windows remain among the children. Those that are still active must be
            // transparent and let taps through, or they would block the main view unseen.
            auto* group = object->IsActive() ? object->GetComponent<Engine::CanvasGroup>() : nullptr;
            if (group) EXPECT_TRUE(group->Alpha() == 0 && !group->BlocksRaycasts()) << after << ": " << object->Name() << " is in the way";
        }
        // Compares the last events of either kind: if an opening was logged, an AllClosed must
        // come after it. The check reads received, so it has to come before Received empties the
        // text.
        std::size_t opening = received.rfind("!Opening"), closed = received.rfind("!AllClosed");
        EXPECT_TRUE(opening == std::string::npos || (closed != std::string::npos && opening < closed)) << after << ": " << received;
    }
};

TEST_F(Windows, ReportTheirStatesInOrder) {
    WindowDetail& window = Open("quick", 7);
    EXPECT_EQ(Received(), "prepare7 opening !Opening show opened !Open ready ");
    EXPECT_EQ(windows->WindowDetailInFocus(), &window);
    EXPECT_TRUE(windows->CloseWindow(window, 3));
    // This window isn't pooled, so it is destroyed, logged as "end", before Closed is sent. The
    // answer comes last, after AllClosed, and listeners can rely on the window being gone by then.
    EXPECT_EQ(Received(), "closing !Closing hide closed end !Closed !AllClosed =3 ");
    EXPECT_EQ(window.State(), WindowState::Undefined);
    EXPECT_FALSE(windows->ViewOccluded());
}

TEST_F(Windows, AreInvisibleUntilTheyAreShown) {
    WindowDetail& window = *Definition("quick").OpenWindow();
    int invisibleFrames = 0;
    // Ends with the frame in which the window was shown, or after ten invisible frames if that
    // never happens.
    while (Received().find("show") == std::string::npos && invisibleFrames < 10) {
        auto* group = window.GetWindowController() ? window.GetWindowController()->GetComponent<Engine::CanvasGroup>() : nullptr;
        invisibleFrames += group && group->Alpha() == 0;
        EXPECT_TRUE(!group || group->Alpha() == 0);
        Engine::LoadingTime::SpendAll();
        application.Frame(0.02);
    }
    // Without this the test would also pass if the window had been shown before the loop could
    // look at it.
    EXPECT_GT(invisibleFrames, 0);
    EXPECT_EQ(window.GetWindowController()->GetComponent<Engine::CanvasGroup>()->Alpha(), 1);
}

TEST_F(Windows, AreInvisibleInTheirFirstFrame) {
    std::vector<float> drawn;
    Engine::Subscriptions drawing;
    // Notes the alpha of the newest window whenever a frame is drawn, which is what the player
    // sees, and not the values between two frames.
    drawing.Listen(Engine::Application::Drawing(),
                   [&] { drawn.push_back(windows->OpenedWindows().back()->GetWindowController()->GetComponent<Engine::CanvasGroup>()->Alpha()); });
    auto open = [&] { Definition("kept").OpenWindow(); };
    auto expectHiddenOnce = [&](const char* opened) {
        for (int i = 0; i < 3; ++i) application.Frame(0.02);
        // Three frames are drawn. The window must be transparent in the first and visible in the
        // other two, regardless of the moment at which it was opened.
        EXPECT_EQ(std::exchange(drawn, {}), (std::vector<float>{0, 1, 1})) << opened;
        windows->CloseAllWindowsImmediately();
    };
    open();
    expectHiddenOnce("before the frame");
    Core::AGame::AddEOFCallback(open);
    expectHiddenOnce("at the end of the frame");
    // The window goes back to the pool and is taken out again before anything is drawn. The second
    // opening must be hidden for a frame too, even though the first one has already begun.
    open();
    windows->CloseAllWindowsImmediately();
    open();
    expectHiddenOnce("twice in the same frame");
}

TEST_F(Windows, AreReusedFromThePool) {
    int first = Open("kept").UniqueID();
    EXPECT_EQ(Received(), "prepare0 opening !Opening show opened !Open ready ");
    // The pooled window is in use, so another one is created. Both go to the pool afterwards,
    // which is why 2 windows are released at the end.
    EXPECT_NE(Open("kept").UniqueID(), first) << "While the first is open there is a second";
    windows->CloseAllWindows();
    Received();
    WindowDetail& window = Open("kept");
    EXPECT_EQ(window.UniqueID(), first);
    EXPECT_EQ(Received(), "prepare0 opening !Opening show opened !Open ready ");
    windows->CloseWindow(window);
    // There is no "end" here: the window returns to the pool and is destroyed by
    // ReleaseAllPooledWindows later on.
    EXPECT_EQ(Received(), "closing !Closing hide closed !Closed !AllClosed =-1 ");
    EXPECT_EQ(window.State(), WindowState::Pooled);
    // The window is already closed, so the 3 must be dropped. If it were stored, the next closing
    // would report it instead of -1.
    window.GetWindowController()->CloseWindow(3);
    windows->CloseWindow(Open("kept"));
    EXPECT_TRUE(Received().ends_with("=-1 ")) << "The answer came too late, and not from this opening";
    EXPECT_EQ(windows->ReleaseAllPooledWindows(), 2);
    EXPECT_EQ(Received(), "end end ");
}

TEST_F(Windows, ReportTheSameEventsIfInactiveInThePool) {
    // The second pass takes the window out of the pool, where its object was inactive. Switching
    // it off and on must neither add events nor swallow any.
    for (int i = 0; i < 2; ++i) {
        WindowDetail& window = Open("asleep");
        EXPECT_EQ(Received(), "prepare0 opening !Opening show opened !Open ready ");
        EXPECT_TRUE(window.GetWindowController()->GetComponent<Engine::CanvasGroup>()->IsInteractable());
        windows->CloseWindow(window);
        EXPECT_EQ(Received(), "closing !Closing hide closed !Closed !AllClosed =-1 ");
        EXPECT_FALSE(window.GetWindowController()->GetObject().IsActive());
    }
}

TEST_F(Windows, CanBeClosedImmediatelyInEveryState) {
    WindowDetail& window = Open("slow");
    Received();
    // The request is refused, but its result is remembered: the immediate closing below passes
    // none and still reports 4.
    EXPECT_FALSE(windows->CloseWindow(window, 4)) << "It is still opening";
    EXPECT_TRUE(windows->CloseWindowImmediately(window));
    EXPECT_EQ(Received(), "closing !Closing hide closed end !Closed !AllClosed =4 ");

    WindowDetail& second = Open("slow");
    // Settling the completion resumes the waiting animation on the spot, so the state can be
    // checked without running a frame.
    SlowAnimation::running.Set(true);
    EXPECT_EQ(second.State(), WindowState::Opened);
    second.GetWindowController()->CloseWindow(5);
    EXPECT_EQ(second.State(), WindowState::Closing);
    Received();
    // The window is already closing with 5. The later requests with 6 and 7 don't replace that
    // answer, and the immediate closing just skips the rest of the animation.
    second.GetWindowController()->CloseWindow(6);
    EXPECT_FALSE(windows->CloseWindow(second, 7));
    windows->CloseWindowImmediately(second);
    EXPECT_EQ(Received(), "hide closed end !Closed !AllClosed =5 ");
    // The interrupted animation must not send the closing events a second time in later frames.
    Run();
    EXPECT_EQ(Received(), "");
}

TEST_F(Windows, FailingWindowDoesNotAffectOthers) {
    // This window stays open through the whole test, so the expected texts below contain no
    // AllClosed.
    Open("quick");
    Received();
    int errors = 0;
    windows->WindowErrorSignal.AddListener([&](const std::exception_ptr&) { ++errors; });
    auto fail = [] { throw std::runtime_error("broken"); };
    hooks = {{"prepare1", fail}};
    Open("quick", 1);
    // The window failed before it opened, so "opening" and "show" are missing. It is still closed
    // in full and its callback gets an answer, so nobody waits for it in vain.
    EXPECT_EQ(Received(), "prepare1 closing !Closing hide closed end !Closed =-1 ");
    EXPECT_EQ(errors, 1);
    // A text can't serve as a number, so this window fails even before its own preparation is
    // called.
    Open("quick", "no number");
    EXPECT_EQ(Received(), "closing !Closing hide closed end !Closed =-1 ");

    // From here on these hooks throw and the animation fails in both directions. The window must
    // still reach Opened and later Undefined, instead of getting stuck halfway.
    for (const char* hook : {"opening", "show", "opened", "ready", "closing", "hide", "closed", "end"}) hooks[hook] = fail;
    WindowDetail& window = Open("slow");
    SlowAnimation::running.Fail(std::make_exception_ptr(std::runtime_error("broken")));
    EXPECT_EQ(window.State(), WindowState::Opened);
    window.GetWindowController()->CloseWindow();
    SlowAnimation::running.Fail(std::make_exception_ptr(std::runtime_error("broken")));
    EXPECT_EQ(window.State(), WindowState::Undefined);
    EXPECT_EQ(windows->OpenedWindows().size(), 1u);
    // The first window now closes with the same throwing hooks and must give up the focus
    // nevertheless.
    windows->CloseAllWindows();
    EXPECT_EQ(windows->WindowDetailInFocus(), nullptr);
}

TEST_F(Windows, WaitForAWindowFailsIfItCannotBeLoaded) {
    WindowDetail* window = Definition("broken").OpenWindow();
    // The window isn't loaded yet, so the failure has to reach a task that is already waiting.
    Engine::Task<WindowReturnData> closed = window->WaitForClosed();
    Run();
    EXPECT_EQ(closed.Status(), Engine::TaskStatus::Failed);
    EXPECT_NE(closed.Error(), nullptr);
    EXPECT_EQ(window->State(), WindowState::Undefined);
    EXPECT_EQ(windows->MainUI()->GetObject().Children().size(), 2u) << "The holder, and the window that was loaded ahead";
    EXPECT_EQ(Received(), "");
    // AskPlayer turns the same failure into an empty answer, so its caller receives a value and
    // not an exception.
    Engine::Task<std::optional<bool>> answer = AskPlayer(&Definition("broken"));
    Run();
    EXPECT_EQ(answer.Result(), std::nullopt);
}

TEST_F(Windows, SequenceContinuesIfAWindowCannotBeLoaded) {
    SequenceActions::Sequencer sequencer;
    int missed = 0;
    // The callback is called if the window could not be opened. The count must therefore be 1
    // after both actions, from the broken window alone.
    sequencer.Append(std::make_shared<WindowSequenceAction>(&Definition("broken"), Core::Param(), [&] { ++missed; }));
    sequencer.Append(std::make_shared<WindowSequenceAction>(&Definition("quick"), Core::Param(), [&] { ++missed; }));
    auto play = [&] {
        // Ten updates with four frames after each leave time to give up the first window and to
        // open the second.
        for (int i = 0; i < 10; ++i) {
            sequencer.OnUpdate();
            Run();
        }
    };
    play();
    EXPECT_EQ(missed, 1);
    ASSERT_EQ(windows->OpenedWindows().size(), 1u);
    // An action lasts as long as its window is open, so the sequence is still playing until the
    // windows are closed.
    EXPECT_TRUE(sequencer.IsPlaying());
    windows->CloseAllWindows();
    play();
    EXPECT_FALSE(sequencer.IsPlaying());
    EXPECT_EQ(missed, 1);
}

TEST_F(Windows, HideTheWindowsBelowThem) {
    WindowDetail& lower = Open("kept");
    auto& group = *lower.GetWindowController()->GetComponent<Engine::CanvasGroup>();
    // Opened as a child of the lower window, which matters below: closing the lower one closes
    // this one too.
    WindowDetail& child = *windows->OpenWindow(&Definition("slow"), &lower);
    Run();
    EXPECT_EQ(group.Alpha(), 1) << "Until the other has arrived";
    SlowAnimation::running.Set(true);
    EXPECT_EQ(group.Alpha(), 0);
    EXPECT_TRUE(lower.GetWindowController()->IsOccluded());
    EXPECT_EQ(windows->WindowDetailInFocus(), &child);
    EXPECT_FALSE(windows->BottomUI()->GetComponent<Engine::Canvas>()->IsEnabled());

    Received();
    windows->CloseWindowImmediately(lower);
    // The child closes first and is destroyed. The "show" in between comes from the lower window,
    // which is uncovered for a moment before its own turn. There is one answer, as the child was
    // opened without a callback.
    EXPECT_EQ(Received(), "closing !Closing show hide closed end !Closed closing !Closing hide closed !Closed !AllClosed =-1 ");
    // The alpha of 0 from the time under the child must not come back with the window from the
    // pool.
    EXPECT_EQ(Open("kept").GetWindowController()->GetComponent<Engine::CanvasGroup>()->Alpha(), 1);
}

TEST_F(Windows, CanBeOpenedAndClosedFromCallbacks) {
    // Closes the window in the middle of its opening. It was never shown, so the text has neither
    // "show" nor "hide", but closing events and the answer arrive as usual.
    hooks = {{"opening", [&] { windows->CloseAllWindowsImmediately(); }}};
    Open("kept");
    EXPECT_EQ(Received(), "prepare0 opening closing !Closing closed !Closed !AllClosed =-1 ");
    hooks.clear();
    WindowDetail* again = nullptr;
    // The callback runs after the window has gone back to the pool, so the same window can open
    // again from there. It needs no loading, and the whole second opening happens within
    // CloseAllWindows.
    Definition("kept").OpenWindow(1, [&](const WindowReturnData&) { again = Definition("kept").OpenWindow(2); });
    Received();
    windows->CloseAllWindows();
    EXPECT_EQ(Received(), "closing !Closing hide closed !Closed !AllClosed prepare2 opening !Opening show opened !Open ready ");
    EXPECT_EQ(again->State(), WindowState::Opened);
    EXPECT_TRUE(again->GetWindowController()->GetComponent<Engine::CanvasGroup>()->BlocksRaycasts());

    // Destroyed without a request to close. The manager has to notice this and take the window off
    // its list, or it would keep the focus on something that no longer exists.
    Engine::DestroyNow(&again->GetWindowController()->GetObject());
    EXPECT_TRUE(windows->OpenedWindows().empty());
    EXPECT_EQ(windows->WindowDetailInFocus(), nullptr);
}

TEST_F(Windows, ReleasePreloadedWindowsWhilePreloadIsSuspended) {
    ASSERT_TRUE(windows->IsWindowPreloaded(Definition("kept")));
    windows->SuspendPreload();
    // Suspensions are counted: after two of them the first resume changes nothing, and the second
    // one starts the preloading again.
    windows->SuspendPreload();
    EXPECT_FALSE(windows->IsWindowPreloaded(Definition("kept")));
    windows->ResumePreload();
    Run();
    EXPECT_FALSE(windows->IsWindowPreloaded(Definition("kept")));
    windows->ResumePreload();
    Run();
    EXPECT_TRUE(windows->IsWindowPreloaded(Definition("kept")));

    // The settings of this definition ask for no preloading, so it is the override alone that
    // loads the window and whose removal releases it.
    WindowDefinition& quick = Definition("slow");
    windows->AddPreloadOverride(&quick);
    Run();
    EXPECT_TRUE(windows->IsWindowPreloaded(quick));
    EXPECT_TRUE(windows->RemovePreloadOverride(&quick));
    EXPECT_FALSE(windows->IsWindowPreloaded(quick));
    EXPECT_FALSE(windows->RemovePreloadOverride(&quick));
    windows->AddPreloadOverride(&quick);
    // Comes before a frame has run, so the loading has to be abandoned or its result released when
    // it arrives.
    windows->RemovePreloadOverride(&quick);
    Run();
    EXPECT_FALSE(windows->IsWindowPreloaded(quick)) << "It was still being loaded";
}

TEST_F(Windows, ReturnToTheMainViewEvenIfCallbacksInterfere) {
    // What a callback may do at a bad moment. Six troubles in thirteen hooks for four windows make
    // 312 runs on the same manager, so a state that one run leaves behind can also show up in the
    // next.
    const std::map<std::string, std::function<void()>> troubles{
        {"close all", [&] { windows->CloseAllWindowsImmediately(); }}, {"destroy", [&] { Engine::DestroyNow(&speaking->GetObject()); }},
        {"fail", [] { throw std::runtime_error("broken"); }},          {"open another", [&] { Definition("quick").OpenWindow(7); }},
        {"open the same", [&] { Definition("kept").OpenWindow(7); }},  {"free memory", [&] { windows->ReleaseAllPooledWindows(); }},
    };
    for (const char* hook :
         {"prepare0", "opening", "show", "opened", "ready", "closing", "hide", "closed", "end", "focus", "covered", "appear", "disappear"}) {
        for (const auto& [trouble, cause] : troubles) {
            for (const char* id : {"quick", "kept", "asleep", "slow"}) {
                std::string after = fmt::format("{} in {} of {}", trouble, hook, id);
                int left = 2;
                // Limited to two times, because a window opened from a hook runs the same hook
                // again and would otherwise open windows without end.
                auto once = [&] {
                    if (left-- > 0) cause();
                };
                hooks = {{hook, once}};
                int closed = 0;
                // Gives the window under test one to cover, so that changes of focus and of
                // covering take place as well.
                Definition("kept").OpenWindow(0);
                Definition(id).OpenWindow(0, [&](const WindowReturnData&) { ++closed; });
                Run();
                // Lets a slow window finish its opening. The same line further down finishes its
                // closing.
                SlowAnimation::running.Set(true);
                Definition("quick").OpenWindow(8);
                Run();
                windows->CloseAllWindows();
                Run();
                SlowAnimation::running.Set(true);
                Run();
                // The hooks go first, so that the last closing runs undisturbed and the checks see
                // what the trouble itself has left.
                hooks.clear();
                windows->CloseAllWindowsImmediately();
                ExpectMainView(after);
                // However the window came to its end, its callback must be called once: not twice
                // after a repeated closing, and not left out after a destruction.
                EXPECT_EQ(closed, 1) << after;
                Received();
                // An empty screen isn't enough. The same window must open again, visible and ready
                // for input.
                WindowDetail& again = Open(id);
                SlowAnimation::running.Set(true);
                auto* group = again.GetWindowController()->GetComponent<Engine::CanvasGroup>();
                EXPECT_TRUE(group->Alpha() == 1 && group->IsInteractable() && group->BlocksRaycasts()) << after << ": " << received;
                EXPECT_TRUE(received.ends_with("ready ")) << after << ": " << received;
                windows->CloseAllWindowsImmediately();
                Received();
            }
        }
    }
}

TEST_F(Windows, ReturnToTheMainViewAfterRandomOperations) {
    const char* const ids[] = {"quick", "slow", "kept", "asleep"};
    const char* const names[] = {"prepare0", "opening", "show",  "opened",  "ready",  "closing",  "hide",
                                 "closed",   "end",     "focus", "covered", "appear", "disappear"};
    for (unsigned seed = 0; seed < 200; ++seed) {
        // The seed determines the whole run, so the number in the message is enough to repeat a
        // failure.
        std::mt19937 random(seed);
        auto below = [&](std::size_t count) { return random() % count; };
        int opened = 0, closed = 0, depth = 0;
        std::function<void()> act = [&] {
            const auto& open = windows->OpenedWindows();
            WindowDetail* window = open.empty() ? nullptr : open[below(open.size())];
            // Without an open window just the first two cases can be drawn, and they open one. The
            // cases from 2 on may therefore use window without a check for null.
            switch (below(window ? 9 : 2)) {
                case 0:
                case 1:
                    ++opened;
                    windows->OpenWindow(&Definition(ids[below(4)]), window, 0, [&](const WindowReturnData&) { ++closed; });
                    break;
                case 2: windows->CloseWindow(*window); break;
                case 3: windows->CloseWindowImmediately(*window); break;
                case 4:
                    // A window that is still loading has no controller, so there is nothing to
                    // destroy yet.
                    if (auto* controller = window->GetWindowController()) Engine::DestroyNow(&controller->GetObject());
                    break;
                case 5: windows->ReleaseAllPooledWindows(); break;
                case 6: SlowAnimation::running.Set(true); break;
                case 7: SlowAnimation::running.Fail(std::make_exception_ptr(std::runtime_error("broken"))); break;
                case 8: below(2) ? windows->CloseAllWindows() : windows->CloseAllWindowsImmediately(); break;
            }
        };
        // Called by each hook. It acts in a quarter of the calls and throws after a quarter of
        // those. An act can run hooks itself, so depth stops the nesting at two levels.
        auto interfere = [&] {
            if (depth > 1 || below(4) > 0) return;
            ++depth;
            act();
            --depth;
            if (below(4) == 0) throw std::runtime_error("broken");
        };
        for (const char* name : names) hooks[name] = interfere;
        for (int i = 0; i < 30; ++i) {
            act();
            // In about half of the steps no frame runs, so the next operation can meet a window
            // that is still loading.
            if (below(2)) application.Frame(0.02);
        }
        hooks.clear();
        // Windows that are still loading get frames to arrive before everything is closed, and the
        // second Run reveals events that come too late.
        Run();
        windows->CloseAllWindowsImmediately();
        Run();
        ExpectMainView(fmt::format("seed {}", seed));
        // Each request to open, also one made from a hook, must be answered once, whether its
        // window was shown, interrupted or destroyed.
        EXPECT_EQ(closed, opened) << "seed " << seed;
        Received();
    }
}

TEST_F(Windows, CanBeReopenedByAListenerWhenClosed) {
    Open("kept");
    std::string results;
    auto reopen = [&](WindowEventType type, WindowDetail*) {
        // AllClosed is sent before the answers, so the same pooled window is open for the second
        // time when the first answer is delivered.
        if (type == WindowEventType::AllClosed) Definition("kept").OpenWindow(2, [&](const WindowReturnData&) { results += "second "; });
    };
    windows->WindowEventSignal.AddListener(reopen);
    windows->OpenedWindows().front()->OnClosed.Add(
        [&](const WindowReturnData& data) { results += fmt::format("first{} ", *data.TryCastResult<int>()); });
    windows->CloseWindow(Definition("kept"), 1);
    Run();
    // The answer 1 belongs to the first opening. "second" would appear here if the callback of the
    // new opening had received it as well.
    EXPECT_EQ(results, "first1 ");
}

TEST_F(Windows, WaitingEndsIfAWindowClosesWhileItOpens) {
    hooks = {{"prepare1", [] { throw std::runtime_error("broken"); }}};
    for (auto wait : {&WindowDetail::WaitForClosing, &WindowDetail::WaitForClosed}) {
        // The preparation throws inside OpenWindow, so the window has already closed when the
        // waiting begins. A task that waited for the next closing would never end.
        auto closed = (Definition("kept").OpenWindow(1)->*wait)();
        ASSERT_TRUE(closed.IsDone());
        EXPECT_EQ(closed.Result().windowDefinition, &Definition("kept"));
    }
    // An opening that was broken off cancels the task, while the context 2 has no hook and opens
    // normally.
    EXPECT_EQ(Definition("kept").OpenWindow(1)->WaitForOpened().Status(), Engine::TaskStatus::Cancelled);
    EXPECT_EQ(Definition("kept").OpenWindow(2)->WaitForOpened().Status(), Engine::TaskStatus::Succeeded);
}

TEST_F(Windows, CloseWithAllOthersWhileTheyAreLoading) {
    Open("kept");
    Received();
    WindowDetail& loading = *Definition("quick").OpenWindow(3, [](const WindowReturnData&) { received += "answer "; });
    auto closed = loading.WaitForClosed();
    ASSERT_TRUE(loading.IsLoading());
    windows->CloseAllWindowsImmediately();
    // The text covers the window kept alone, because the one that is loading has no controller yet
    // that could report a hook.
    EXPECT_EQ(Received(), "closing !Closing hide closed !Closed !AllClosed =-1 ");
    Run();
    // Once loaded, the window is prepared and then closed instead of opened, so neither "opening"
    // nor "show" appears. AllClosed is sent again, as this window was still open for the manager.
    EXPECT_EQ(Received(), "prepare3 closing !Closing hide closed end !Closed !AllClosed answer ") << "It was never shown";
    EXPECT_EQ(closed.Status(), Engine::TaskStatus::Succeeded);
    ExpectMainView("loading");

    EXPECT_EQ(Open("quick").State(), WindowState::Opened) << "The next window isn't affected";
    windows->CloseAllWindowsImmediately();
}

TEST_F(Windows, OpenAfterAllWereClosedDuringTheirPreloading) {
    windows->AddPreloadOverride(&Definition("quick"));
    // Comes while the window is being loaded ahead, which is no opening. The call must not leave a
    // mark that closes the window at its first real opening.
    windows->CloseAllWindowsImmediately();
    Run();
    ASSERT_TRUE(windows->IsWindowPreloaded(Definition("quick")));
    EXPECT_EQ(Open("quick").State(), WindowState::Opened);
}

TEST_F(Windows, ClosedWindowKeepsNoCallbackForItsNextOpening) {
    BaseWindowController& controller = *Open("kept").GetWindowController();
    controller.CloseWindowImmediately(1);
    int calls = 0;
    // The window is in the pool, so this request comes too late. Its callback must neither run now
    // nor wait for the closing of the next opening.
    controller.CloseWindow(2, [&](const WindowReturnData&) { ++calls; });
    Open("kept");
    windows->CloseAllWindows();
    EXPECT_EQ(calls, 0);

    hooks = {{"opening", [&] { windows->CloseAllWindowsImmediately(); }}};
    // The third argument is called when the window has opened. The hook closes it before that, so
    // the callback has to be dropped and must not be called by the opening that follows.
    Definition("kept").OpenWindow(1, {}, [&](WindowDetail&) { ++calls; });
    hooks.clear();
    EXPECT_EQ(Open("kept").State(), WindowState::Opened);
    EXPECT_EQ(calls, 0) << "The first opening was interrupted";
}

TEST_F(Windows, IgnoreEarlyTapsIfTheyOpenWithoutATap) {
    using Engine::Input;
    Engine::Vector2 middle = Engine::Vector2(Engine::Screen::Size()) / 2.f;
    Engine::StageObject& menu = windows->BottomUI()->GetObject();
    menu.AddComponent<Engine::Image>();
    menu.AddComponent<Engine::Button>().Clicked.AddListener([&] { Definition("question").OpenWindow(); });
    // The second pass opens the window by a tap on the menu, the others from code. The third one
    // shows that the tap of the second doesn't count for later windows.
    for (bool isRequested : {false, true, false}) {
        if (isRequested) Input::Tap(middle);
        else Definition("question").OpenWindow();
        Run();
        WindowDetail& window = *windows->GetTopWindow();
        ASSERT_EQ(window.State(), WindowState::Opening);
        // The finger goes down while the window is still opening and is lifted after it has
        // opened. This closes a window the player asked for, but not one that appeared unasked.
        Input::TouchDown(1, middle);
        SlowAnimation::running.Set(true);
        if (!isRequested) Input::Tap(middle);
        // The 0.4 seconds outlast the time in which taps are ignored, so the tap further down
        // works. The touch that began earlier stays ignored even though it ends now.
        application.Frame(0.4);
        Input::TouchUp(1);
        EXPECT_EQ(window.State(), isRequested ? WindowState::Closing : WindowState::Opened);
        if (!isRequested) Input::Tap(middle);
        EXPECT_EQ(window.State(), WindowState::Closing);
        // Completes the closing, so that the next pass starts from the main view.
        SlowAnimation::running.Set(true);
        application.Frame(0.4);
    }
}

TEST_F(Windows, ReopenVisiblyAfterTheyClosedBehindAnotherWindow) {
    for (const char* id : {"kept", "asleep"}) {
        WindowDetail& lower = Open(id);
        Open("quick");
        // The lower window closes while it is hidden by the other. It must not take this invisible
        // state along into the pool, or its next opening would show nothing.
        windows->CloseWindow(lower);
        windows->CloseAllWindows();
        ExpectMainView(id);
        auto* group = Open(id).GetWindowController()->GetComponent<Engine::CanvasGroup>();
        EXPECT_TRUE(group->Alpha() == 1 && group->IsInteractable() && group->BlocksRaycasts()) << id;
        windows->CloseAllWindows();
    }
}

TEST_F(Windows, AreClosedByAReboot) {
    // The reboot starts from this scene, which holds the game but no window manager. That is why
    // StartManager is called afterwards.
    content.Write("scenes/Main.json", R"({"objects": [{"name": "Game", "components": ["DefaultGame"]}]})");
    for (const char* id : {"quick", "slow", "asleep"}) {
        Definition("kept").OpenWindow();
        Definition(id).OpenWindow();
        Run();
        Engine::Task<> reboot = Core::GameRebootUtility::Reboot();
        // Waits for at most 20 rounds of four frames, so a reboot that never ends fails the check
        // below instead of blocking the test.
        for (int i = 0; i < 20 && !reboot.IsDone(); ++i) Run();
        ASSERT_TRUE(reboot.IsDone());
        StartManager();
        // Drops the events of the windows that the reboot closed, so that the check judges the
        // state of the new manager.
        Received();
        ExpectMainView(id);
    }
}

}  // namespace
}  // namespace Orvo::View
