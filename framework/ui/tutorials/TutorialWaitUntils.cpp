/*
 * Implements the conditions that can end a tutorial step. RegisterCallback arms a wait, and Begin
 * then checks the current state, listens to a signal or starts a coroutine in _routine. When the
 * condition is met, Complete tears the wait down and then calls the callback. A compound wait arms
 * its children through the same interface and counts their reports. The waits for time and taps
 * also ask the TutorialsManager whether the hint is covered, and some taps skip the whole tutorial
 * instead of completing the step.
 */
#include "framework/ui/tutorials/TutorialWaitUntils.h"

#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/tutorials/TutorialController.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Tutorials {

using Core::AGame;
using View::WindowEventType;
using View::WindowManager;

// Cancels first, so registering again replaces the earlier wait instead of running beside it. An
// unbound callback therefore just stops the wait. The callback must be stored before Begin,
// because Begin may complete directly and IsWaiting reads it.
void ABaseWaitUntil::RegisterCallback(Engine::Action<> callback) {
    Cancel();
    if (!callback.IsBound()) return;
    _callback = std::move(callback);
    Begin();
}

// Also runs before the first Begin, through RegisterCallback, so an End override must cope with a
// wait that never started. The callback is cleared first, so IsWaiting is already false inside
// End.
void ABaseWaitUntil::Cancel() {
    _callback = {};
    _routine.Cancel();
    _subscriptions.End();
    End();
}

void ABaseWaitUntil::Complete() {
    // Copied because Cancel clears the member. The call comes last, so the callback can register a
    // new wait on this object without Cancel removing it again.
    Engine::Action<> callback = _callback;
    Cancel();
    callback();
}

// Uses _routine, so a Cancel before the next frame drops the delayed completion too.
void ABaseWaitUntil::CompleteNextFrame() { _routine = CompleteLater(); }

Engine::Task<> ABaseWaitUntil::CompleteLater() {
    co_await Engine::NextFrame();
    Complete();
}

void TutorialCompoundWaitUntil::Begin() {
    // Iterates over a copy, which keeps the children alive while their callbacks run. The count
    // must be set before the first registration, because a child may report at once. Three entries
    // of which one is null give _remaining = 2.
    auto children = _collection;
    std::erase(children, nullptr);
    _remaining = static_cast<int>(children.size());
    for (const auto& child : children) {
        // Going on would arm another child after End has already cancelled them all.
        if (!IsWaiting()) return;  // stops if the first condition was enough
        // The lambda holds a raw pointer, because a shared_ptr inside a callback that the child
        // stores would keep the child alive through itself.
        child->RegisterCallback({this, [this, child = child.get()] { OnChildDone(*child); }});
    }
}

// Cancels the child so that it can't report again and be counted twice. With All and three
// children, _remaining goes from 3 to 0 and the third report completes the wait; with Any, the
// first report does.
void TutorialCompoundWaitUntil::OnChildDone(ATutorialWaitUntil& child) {
    child.Cancel();
    if (--_remaining <= 0 || _operator == ConjunctionOperator::Any) Complete();
}

void TutorialCompoundWaitUntil::End() {
    for (const auto& child : _collection) {
        // Null entries are still possible here, because Begin removed them from its copy only.
        if (child) child->Cancel();
    }
}

// Returns true if the player can't see the hint of the current step, so that a wait must not end it.
static bool IsTutorialCovered() {
    auto* tutorials = AGame::Service<TutorialsManager>();
    // Without a manager or a running tutorial the hint counts as not covered, so the waits go on
    // normally.
    return tutorials && tutorials->TutorialInstance() && tutorials->TutorialInstance()->IsCovered();
}

// Counts down in unscaled time, so slowing or pausing the game time doesn't prolong the hint.
// Covered frames aren't subtracted: 8 seconds with the hint covered for 3 of them end after about
// 11. With 0 the loop is skipped and no frame is awaited.
Engine::Task<> WaitUntilSecondsPassed::Wait() {
    for (double remaining = _seconds; remaining > 0;) {
        co_await Engine::NextFrame();
        if (!IsTutorialCovered()) remaining -= Engine::Time::UnscaledDelta();
    }
    Complete();
}

// Waits until a condition becomes met. In a TutorialCompoundWaitUntil with Any, it ends a hint that the player can't follow any more. If the condition
// is already met at the beginning, such as in a preview of the tutorial, waits until it changes.
class WaitUntilCondition : public ABaseWaitUntil {
public:
    // Needed because Wait evaluates the condition without a null check.
    static void Describe(Engine::TypeBuilder<WaitUntilCondition>& type) { type.Field<&WaitUntilCondition::_condition>().Needed(); }

protected:
    void Begin() override { _routine = Wait(); }

private:
    // Waits for a change from unmet to met, polling once per frame. If the condition is met, met,
    // unmet and met in four successive frames, the first loop ends in the third frame and the wait
    // completes in the fourth. A change that is reverted between two polls goes unnoticed.
    Engine::Task<> Wait() {
        while (_condition->Evaluate()) co_await Engine::NextFrame();
        while (!_condition->Evaluate()) co_await Engine::NextFrame();
        Complete();
    }

    std::shared_ptr<Conditions::ICondition> _condition;
};

static std::string NameOf(const Engine::Object* asset) { return asset ? asset->Name() : "NULL"; }
std::string TutorialWaitUntilShow::ToString() const { return "Wait until show of " + NameOf(_viewIdentifier.Get()); }
std::string TutorialWaitUntilHide::ToString() const { return "Wait until hide " + NameOf(_viewIdentifier.Get()); }

void TutorialWaitUntilShow::Begin() {
    _subscriptions.Listen(_viewIdentifier->ShowSignal, {this, &TutorialWaitUntilShow::Complete});
    // If the view is already visible, Complete also removes the listener that was just added.
    if (_viewIdentifier->IsVisible()) Complete();
}

// Completes at once if the view isn't visible yet, so a step that should wait for a view to close
// must begin after that view is shown.
void TutorialWaitUntilHide::Begin() {
    _subscriptions.Listen(_viewIdentifier->HideSignal, {this, &TutorialWaitUntilHide::Complete});
    if (!_viewIdentifier->IsVisible()) Complete();
}

static bool IsPressed() {
    // Ended and canceled touches can still be in the list, but count as released.
    auto isDown = [](const Engine::Touch& touch) { return touch.phase != Engine::TouchPhase::Ended && touch.phase != Engine::TouchPhase::Canceled; };
    return Engine::Input::IsMouseHeld() || std::ranges::any_of(Engine::Input::Touches(), isDown);
}

// Waits for a new press. If something is pressed now, it must be released first. Returns true if the hint was covered before the press.
static Engine::Task<bool> NextPress() {
    co_await Engine::While(IsPressed);
    // Refreshed in each poll without a press, so it holds the state just before the press. A press
    // that closes the covering window would otherwise look as if the hint had been visible.
    bool wasCovered = IsTutorialCovered();
    auto isPressedNow = [&wasCovered] {
        // The second test catches a tap that begins and ends between two polls, which leaves a
        // touch that IsPressed no longer counts.
        if (IsPressed() || !Engine::Input::Touches().empty()) return true;
        wasCovered = IsTutorialCovered();
        return false;
    };
    co_await Engine::Until(isPressedNow);
    co_return wasCovered;
}

static bool IsAnyWindowOpen() {
    auto* windows = AGame::Service<WindowManager>();
    return windows && !windows->OpenedWindows().empty();
}

static void SkipTutorial() {
    if (auto* tutorials = AGame::Service<TutorialsManager>()) tutorials->SkipCurrentTutorial();
}

Engine::Task<> TutorialWaitUntilTapRegistered::WaitForTap() {
    while (co_await NextPress()) {
    }  // a press on a window above the hint only closes that window
    // The tap is complete only after the release. The wait then continues late in the frame, so
    // that the updates of that frame come before the next step.
    co_await Engine::While(IsPressed);
    co_await Engine::Next(Engine::FramePhase::PostLateUpdate);
    if (_requireWindowOpenedAfterFrame) {
        // Gives the tap one more frame to open its window.
        co_await Engine::NextFrame();
        if (!IsAnyWindowOpen()) {
            SkipTutorial();
            // Leaves without Complete, because the whole tutorial was skipped and this step must
            // not report as well.
            co_return;
        }
    }
    Complete();
}

// When the player touches the screen while no window is open, the whole tutorial is skipped, or only this step if skipEntireTutorial is false.
class WaitUntilInputSkip : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilInputSkip>& type) { type.Field<&WaitUntilInputSkip::_skipEntireTutorial>(); }

protected:
    void Begin() override { _routine = WaitForTap(); }

private:
    Engine::Task<> WaitForTap() {
        do {
            co_await NextPress();
            // The windows are checked one frame after the press, so a press that opens a window
            // doesn't skip anything and the loop waits for the next one.
            co_await Engine::NextFrame();
        } while (IsAnyWindowOpen());
        if (_skipEntireTutorial) SkipTutorial();
        else Complete();
    }
    bool _skipEntireTutorial = true;
};

// Waits for one kind of window event, either of a certain window or, with AllClosed, of all
// windows together.
class WaitUntilWindow : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilWindow>& type) {
        type.Fields<&WaitUntilWindow::_windowDefinition, &WaitUntilWindow::_checkCurrentState, &WaitUntilWindow::_awaitingEvent>();
        type.Check([](const WaitUntilWindow& wait) {
            // AllClosed needs no definition, because neither IsReached nor OnWindowEvent reads it
            // in that case.
            bool isMissing = !wait._windowDefinition && wait._awaitingEvent != WindowEventType::AllClosed;
            return isMissing ? "The step waits for no window. Set windowDefinition, such as data/windows/tower." : "";
        });
    }
    std::string ToString() const override {
        return fmt::format("Wait until '{}' of window {}", Engine::EnumText(_awaitingEvent), NameOf(_windowDefinition.Get()));
    }

protected:
    void Begin() override {
        auto& windows = *AGame::Service<WindowManager>();
        if (_checkCurrentState && IsReached(windows)) return Complete();
        _subscriptions.Listen(windows.WindowEventSignal, {this, &WaitUntilWindow::OnWindowEvent});
    }

private:
    // The manager is only asked whether the window is open, so Opening equals Open and Closing
    // equals Closed here. Waiting for Closed is thus reached at once if the window was never
    // opened.
    bool IsReached(const WindowManager& windows) const {
        switch (_awaitingEvent) {
            case WindowEventType::Opening:
            case WindowEventType::Open: return windows.IsWindowOpened(*_windowDefinition);
            case WindowEventType::Closing:
            case WindowEventType::Closed: return !windows.IsWindowOpened(*_windowDefinition);
            case WindowEventType::AllClosed: return windows.OpenedWindows().empty();
        }
        return false;
    }
    // window is null if type is AllClosed.
    void OnWindowEvent(WindowEventType type, View::WindowDetail* window) {
        if (type != _awaitingEvent) return;
        if (type == WindowEventType::AllClosed || (window && _windowDefinition == window->GetWindowDefinition())) Complete();
    }

    Engine::Ref<View::WindowDefinition> _windowDefinition;
    bool _checkCurrentState = false;  // if true, also completes if the window already has that state
    View::WindowEventType _awaitingEvent{};
};

// Waits until windows have closed and none is left open. If none is open at the start, it
// completes at once with _skipIfNoWindowsOpened, and otherwise waits for a later closing.
class WaitForAllWindowsClosed : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitForAllWindowsClosed>& type) { type.Field<&WaitForAllWindowsClosed::_skipIfNoWindowsOpened>(); }

protected:
    void Begin() override {
        if (_skipIfNoWindowsOpened && !IsAnyWindowOpen()) return Complete();
        auto* windows = AGame::Service<WindowManager>();
        if (!windows) return Debug::LogWarning("[WaitForAllWindowsClosed] WindowManager is not available, this step can never complete");
        _subscriptions.Listen(windows->WindowEventSignal, {this, &WaitForAllWindowsClosed::OnWindowEvent});
    }

private:
    void OnWindowEvent(WindowEventType type, View::WindowDetail*) {
        // Relies on the order of WindowEventType, as every value from Closing on counts. The
        // IsDone test keeps a second event in the same frame from restarting a check that is
        // already pending.
        if (type >= WindowEventType::Closing && _routine.IsDone() && !IsAnyWindowOpen()) _routine = CheckNextFrame();
    }
    // Checks again in the next frame, because another window may open instead.
    Engine::Task<> CheckNextFrame() {
        co_await Engine::NextFrame();
        // If another window has opened, the listener stays active and the next closing starts a
        // new check.
        if (!IsAnyWindowOpen()) Complete();
    }
    bool _skipIfNoWindowsOpened = false;
};

class WaitUntilScreenActive : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilScreenActive>& type) {
        type.Field<&WaitUntilScreenActive::_screen>().Needed();
        type.Field<&WaitUntilScreenActive::_checkCurrentState>();
    }
    std::string ToString() const override { return fmt::format("Wait until screen '{}' is active", NameOf(_screen.Get())); }

protected:
    void Begin() override {
        auto* screens = AGame::Service<View::ScreenManager>();
        if (!screens) return Debug::LogWarning("[WaitUntilScreenActive] ScreenManager is not available, this step can never complete");
        _subscriptions.Listen(screens->OnNewScreenShownSignal, {this, &WaitUntilScreenActive::OnScreenShown});
        if (_checkCurrentState && screens->ActiveScreen()) OnScreenShown(*screens->ActiveScreen());
    }

private:
    void OnScreenShown(View::IScreenDetail& screen) {
        // Completes a frame later, so the next step doesn't begin inside the dispatch of the
        // screen signal.
        if (_screen && screen.ScreenDefinition() == static_cast<View::IScreenDefinition*>(_screen.Get())) CompleteNextFrame();
    }
    Engine::Ref<View::ScreenDefinition> _screen;
    bool _checkCurrentState = true;
};

void TutorialCompoundWaitUntil::Describe(Engine::TypeBuilder<TutorialCompoundWaitUntil>& type) {
    type.Field<&TutorialCompoundWaitUntil::_operator>();
    type.Field<&TutorialCompoundWaitUntil::_collection>().Needed("The step never ends. Add a condition.");
}
void WaitUntilSecondsPassed::Describe(Engine::TypeBuilder<WaitUntilSecondsPassed>& type) {
    // A negative number would act like 0, because the countdown loop would not run.
    type.Field<&WaitUntilSecondsPassed::_seconds>().AtLeast(0);
}
void TutorialWaitUntilShow::Describe(Engine::TypeBuilder<TutorialWaitUntilShow>& type) {
    type.Field<&TutorialWaitUntilShow::_viewIdentifier>().Needed();
}
void TutorialWaitUntilHide::Describe(Engine::TypeBuilder<TutorialWaitUntilHide>& type) {
    type.Field<&TutorialWaitUntilHide::_viewIdentifier>().Needed();
}
void TutorialWaitUntilTapRegistered::Describe(Engine::TypeBuilder<TutorialWaitUntilTapRegistered>& type) {
    type.Field<&TutorialWaitUntilTapRegistered::_requireWindowOpenedAfterFrame>();
}

}  // namespace Orvo::Tutorials
