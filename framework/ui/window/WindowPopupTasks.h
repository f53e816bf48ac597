#pragma once

#include "framework/core/time/UTimeSpan.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/window/WindowReturnData.h"

namespace Orvo::TaskQueue {

// Blocks taps for a moment when the window appears, because the player didn't request it and may want to tap something below it.
void IgnoreEarlyTaps(View::WindowDetail& window);

// The base of tasks that open a window and wait until the player has closed it:
//
//     Engine::Task<> OfferTask::Execute(std::stop_token cancellation) {
//         co_await OpenAndWaitForWindowResult(_offerWindow.Get(), cancellation, _offer);
//     }
class AWindowPopupTask : public AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<AWindowPopupTask>& type);
    explicit AWindowPopupTask(int priority = 0, bool waitForCloseAnimation = false)
        : AQueueableTask(priority), _waitForCloseAnimation(waitForCloseAnimation) {}
    bool WaitsForOtherWindows() const override { return true; }
    bool Interrupts() const override { return true; }

protected:
    using Result = std::optional<View::WindowReturnData>;

    // Opens the window and returns its result when it has closed. Returns nullopt if window is null, and throws if it can't be loaded. If the task is
    // cancelled, the wait ends but the window stays open.
    Engine::Task<Result> OpenAndWaitForWindowResult(View::WindowDefinition* window, std::stop_token cancellation, Core::Param context = {}) {
        return OpenAndWaitForWindowResult(window, _waitForCloseAnimation, std::move(cancellation), std::move(context));
    }
    Engine::Task<Result> OpenAndWaitForWindowResult(View::WindowDefinition* window, bool waitForCloseAnimation, std::stop_token cancellation,
                                                    Core::Param context = {});
    virtual View::WindowDetail* OpenWindow(View::WindowDefinition* window, const Core::Param& context);

private:
    bool _waitForCloseAnimation;
};
using AWindowPopupTaskWithCooldown = WithCooldown<AWindowPopupTask>;

// Opens any window that needs no special code.
class WindowPopupTask : public AWindowPopupTask {
public:
    static void Describe(Engine::TypeBuilder<WindowPopupTask>& type);
    WindowPopupTask() = default;
    WindowPopupTask(int priority, View::WindowDefinition* window, bool waitForCloseAnimation = false, Core::Param context = {})
        : AWindowPopupTask(priority, waitForCloseAnimation), _windowDefinition(window), _context(std::move(context)) {}
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    Engine::Ref<View::WindowDefinition> _windowDefinition;
    Core::Param _context;
};

// Opens the window only if enough time has passed since the last time.
class TimeGatedWindowPopupTask : public WindowPopupTask {
public:
    static void Describe(Engine::TypeBuilder<TimeGatedWindowPopupTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

protected:
    virtual Engine::Task<bool> CheckConditions() { co_return true; }

private:
    DataStructures::UTimeSpan _gateTimeSpan;
    std::string _timerId;
};

// Sets a variable after the window was shown. Add a condition on this variable to the task, so that the window is shown only once.
class WindowPopUpTaskWithPersistentVariable : public WindowPopupTask {
public:
    static void Describe(Engine::TypeBuilder<WindowPopUpTaskWithPersistentVariable>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    Engine::Ref<Saving::PersistentBoolVariable> _persistentBoolVariable;
};

// Waits for a window that is currently closing.
class WaitForWindowClosingTask : public AQueueableTask {
public:
    Engine::Task<> Execute(std::stop_token cancellation) override;
};

}  // namespace Orvo::TaskQueue
