/*
 * Opens windows as queued tasks and keeps each popup task waiting until its window is closing or
 * closed. The popup tasks go through OpenAndWaitForWindowResult, which gets the window from the
 * virtual OpenWindow, blocks early taps and awaits the result. Two tasks wrap
 * WindowPopupTask::Execute: one puts a timer and conditions in front of it, the other sets a saved
 * variable after it. WaitForWindowClosingTask opens nothing and only waits for a window that
 * FindClosingWindow finds.
 */
#include "framework/ui/window/WindowPopupTasks.h"

#include <ranges>

#include "engine/types/Type.h"
#include "engine/ui/LiftedCovers.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/game/AGame.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::TaskQueue {

using Core::AGame;
using View::WindowDetail;
using View::WindowManager;

void IgnoreEarlyTaps(WindowDetail& window) {
    window.OnOpened.Add([](WindowDetail& opened) { Engine::LiftedCovers::AddAutomaticWindow(opened.GetWindowController()->GetObject()); });
}

WindowDetail* AWindowPopupTask::OpenWindow(View::WindowDefinition* window, const Core::Param& context) {
    auto* windows = AGame::Service<WindowManager>();
    return windows ? windows->OpenWindowOnRoot(window, context) : nullptr;
}

Engine::Task<AWindowPopupTask::Result> AWindowPopupTask::OpenAndWaitForWindowResult(View::WindowDefinition* definition, bool waitForCloseAnimation,
                                                                                    std::stop_token cancellation, Core::Param context) {
    // A task that was cancelled before it got its turn must not open a window any more.
    if (cancellation.stop_requested()) co_return std::nullopt;
    WindowDetail* window = OpenWindow(definition, context);
    if (!window) co_return std::nullopt;
    // Is set only when a window really exists, so a task that opened nothing doesn't count as an
    // interruption.
    _hasInterrupted = true;
    IgnoreEarlyTaps(*window);
    // WaitForClosing ends when the window starts to close, so the next task can begin during the
    // animation. WaitForClosed also waits for the animation.
    co_return co_await (waitForCloseAnimation ? window->WaitForClosed() : window->WaitForClosing());
}

Engine::Task<> WindowPopupTask::Execute(std::stop_token cancellation) {
    co_await OpenAndWaitForWindowResult(_windowDefinition.Get(), cancellation, _context);
}

Engine::Task<> TimeGatedWindowPopupTask::Execute(std::stop_token cancellation) {
    auto* timers = AGame::Service<Timer::ITimerManager>();
    if (!timers) throw std::logic_error("There is no timer service to count the time between two windows");
    // The timer is tested first, so CheckConditions doesn't run while the gate is shut.
    if (timers->IsTimerRunning(_timerId) || !co_await CheckConditions()) co_return;
    // The timer starts before the window opens, so the gate counts from the opening and not from
    // the closing. With a span of one day, a window opened at 10:00 and closed at 10:05 may appear
    // again at 10:00 the next day.
    timers->CreateTimer(_timerId, _gateTimeSpan);
    co_await WindowPopupTask::Execute(cancellation);
}

Engine::Task<> WindowPopUpTaskWithPersistentVariable::Execute(std::stop_token cancellation) {
    co_await WindowPopupTask::Execute(cancellation);
    // Is reached only if the wait ended without an exception. After an exception the variable
    // keeps its value, so a condition on it still lets the window appear.
    if (_persistentBoolVariable)
        Saving::SavedVariablesExtensions::SetValueAndDirty<bool>(*_persistentBoolVariable, true, Saving::DirtyFlag::OnEndOfFrame);
}

// Returns the top window if it is closing, otherwise null. Searches the objects, because GetTopWindow ignores closing windows.
static WindowDetail* FindClosingWindow() {
    auto* windows = AGame::Service<WindowManager>();
    if (!windows) return nullptr;
    for (const auto& object : windows->MainUI()->GetObject().Children() | std::views::reverse) {
        auto* controller = object->GetComponent<View::BaseWindowController>();
        WindowDetail* window = controller ? controller->GetWindowDetail() : nullptr;
        // Pooled windows stay among the children, so they are skipped and don't hide the window
        // below them.
        if (!window || window->State() == WindowDetail::WindowState::Pooled) continue;
        // The first window that isn't pooled decides. For the children A (closing), B (opened), C
        // (pooled), C is skipped and B gives null, although A is closing.
        return window->State() == WindowDetail::WindowState::Closing ? window : nullptr;
    }
    return nullptr;
}

Engine::Task<> WaitForWindowClosingTask::Execute(std::stop_token) {
    if (WindowDetail* window = FindClosingWindow()) co_await window->WaitForClosed();
}

void AWindowPopupTask::Describe(Engine::TypeBuilder<AWindowPopupTask>& type) {
    type.Base<AQueueableTask>();
    type.Field<&AWindowPopupTask::_waitForCloseAnimation>();
}
void WindowPopupTask::Describe(Engine::TypeBuilder<WindowPopupTask>& type) {
    type.Base<AWindowPopupTask>();
    type.Field<&WindowPopupTask::_windowDefinition>().Needed();
    type.Field<&WindowPopupTask::_context>();
}
void TimeGatedWindowPopupTask::Describe(Engine::TypeBuilder<TimeGatedWindowPopupTask>& type) {
    type.Base<WindowPopupTask>();
    type.Field<&TimeGatedWindowPopupTask::_gateTimeSpan>().Needed(
        "The window opens each time. Set the time between two openings, such as 1.00:00:00.");
    // The id is the key of the gate: tasks with the same id share one timer and block each other.
    type.Field<&TimeGatedWindowPopupTask::_timerId>().Needed();
}
void WindowPopUpTaskWithPersistentVariable::Describe(Engine::TypeBuilder<WindowPopUpTaskWithPersistentVariable>& type) {
    type.Base<WindowPopupTask>();
    type.Field<&WindowPopUpTaskWithPersistentVariable::_persistentBoolVariable>().Needed();
}
static const Engine::Described<WaitForWindowClosingTask> described;

}  // namespace Orvo::TaskQueue
