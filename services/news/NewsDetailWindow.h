#pragma once

#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/ui/window/WindowController.h"
#include "services/news/NewsManager.h"

namespace Orvo::StateControls {
class AToggleableBehaviour;
}

namespace Orvo::News {

class NewsInstanceView;

// A letter in front of the player. That is when it has been read.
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
};

// What was earned and left until its letter ended is his by itself, and the letter opens once more to say so.
class GiveEndedLettersTask : public TaskQueue::AQueueableTask {
public:
    bool IsToBeSeen() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;
};

// Opens letters that want to be read at once and bring what he has earned, whenever offers have their hour.
class OpenEarnedLettersTask : public TaskQueue::AQueueableTask {
public:
    bool IsToBeSeen() const override { return true; }
    bool Interrupts() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;
};

// Opens letters that want to be read at once, one after the other.
class TryOpenNewsPopupTask : public TaskQueue::AQueueableTaskWithCooldown {
public:
    static void Describe(Engine::TypeBuilder<TryOpenNewsPopupTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    int _maxNewsPopupInARow = 1;
};

}  // namespace Orvo::News
