#pragma once

#include "framework/core/Fwd.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/ui/window/WindowController.h"
#include "services/news/NewsManager.h"

namespace Orvo::News {

class NewsInstanceView;

// Shows one letter, which marks it as read.
class NewsDetailPopupWindowController : public View::WindowController<NewsDetailWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<NewsDetailPopupWindowController>& type);

protected:
    void PrepareToOpenWindow(const NewsDetailWindowContext& context) override;
    void OnWindowClosed(bool onPreload) override;

private:
    void OnActionInvoked() { _actionInvoked = true; }

    Engine::Ref<NewsInstanceView> _newsView;
    Engine::Ref<StateControls::AToggleableBehaviour> _isPopupToggle;
    Engine::Ref<StateControls::AToggleableBehaviour> _cameByItselfToggle;
    bool _actionInvoked = false;
    Engine::Subscriptions _subscriptions;
};

// Grants rewards that the player earned, but didn't claim until the letter ended. Opens the letter again to show them.
class GiveEndedLettersTask : public TaskQueue::AQueueableTask {
public:
    bool WaitsForOtherWindows() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;
};

// Opens the next unread popup letter with earned rewards. Runs in data/taskQueues/home.
class OpenEarnedLettersTask : public TaskQueue::AQueueableTask {
public:
    bool WaitsForOtherWindows() const override { return true; }
    bool Interrupts() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;
};

// Opens unread letters that are marked as popups, one after the other.
class TryOpenNewsPopupTask : public TaskQueue::AQueueableTaskWithCooldown {
public:
    static void Describe(Engine::TypeBuilder<TryOpenNewsPopupTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    int _maxNewsPopupInARow = 1;
};

}  // namespace Orvo::News
