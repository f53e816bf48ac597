#pragma once

#include "framework/core/time/UTimeSpan.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/ui/window/WindowReturnData.h"

namespace Orvo::Saving {
class PersistentBoolVariable;
}
namespace Orvo::View {
class WindowDetail;
}

namespace Orvo::TaskQueue {

// For a window that he hasn't asked for: no touch that is meant for what lay there before reaches it.
void ComeUnasked(View::WindowDetail& window);

// A task that opens a window and waits until the player has closed it:
//
//     Engine::Task<> OfferTask::Execute(std::stop_token cancellation) {
//         co_await OpenAndWaitForWindowResult(_offerWindow.Get(), cancellation, _offer);
//     }
class AWindowPopupTask : public AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<AWindowPopupTask>& type);
    explicit AWindowPopupTask(int priority = 0, bool waitForCloseAnimation = false)
        : AQueueableTask(priority), _waitForCloseAnimation(waitForCloseAnimation) {}
    bool IsToBeSeen() const override { return true; }
    bool Interrupts() const override { return true; }

protected:
    using Result = std::optional<View::WindowReturnData>;

    // None when it can't be opened. A cancellation ends the wait, and the window stays.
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

// What designers hand to the window of a task. Each window that wants something has a kind of its own.
class AWindowContext : public Engine::Tracked {
public:
    ~AWindowContext() override = default;
};

// Any window that needs no code of its own to be opened.
class WindowPopupTask : public AWindowPopupTask {
public:
    static void Describe(Engine::TypeBuilder<WindowPopupTask>& type);
    WindowPopupTask() = default;
    WindowPopupTask(int priority, View::WindowDefinition* window, bool waitForCloseAnimation = false,
                    std::shared_ptr<AWindowContext> context = nullptr)
        : AWindowPopupTask(priority, waitForCloseAnimation), _windowDefinition(window), _context(std::move(context)) {}
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    Engine::Ref<View::WindowDefinition> _windowDefinition;
    std::shared_ptr<AWindowContext> _context;
};

// Not again before its time has passed, which a timer counts.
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

// Notes that it has had its turn. A condition on the task reads the variable, so that the window comes only once.
class WindowPopUpTaskWithPersistentVariable : public WindowPopupTask {
public:
    static void Describe(Engine::TypeBuilder<WindowPopUpTaskWithPersistentVariable>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    Engine::Ref<Saving::PersistentBoolVariable> _persistentBoolVariable;
};

// Lets a window that is just closing go first.
class WaitForWindowClosingTask : public AQueueableTask {
public:
    Engine::Task<> Execute(std::stop_token cancellation) override;
};

}  // namespace Orvo::TaskQueue
