#include "services/news/NewsDetailWindow.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "services/news/NewsViews.h"

namespace Orvo::News {

using Core::AGame;

void NewsDetailPopupWindowController::PrepareToOpenWindow(const NewsDetailWindowContext& context) {
    WindowController::PrepareToOpenWindow(context);
    _actionInvoked = false;
    context.NewsInstance->ActionInvoked.AddListener({this, &NewsDetailPopupWindowController::OnActionInvoked});
    if (_isPopupToggle) _isPopupToggle->SetState(context.IsPopup);
    _newsView->SetNewsInstance(context.NewsInstance);
    AGame::Service<NewsManager>()->RecordNewsInstanceOpened(context.NewsInstance->ID());
}

// A link closes the letter before it leads on, so only now is it known what the player has done.
void NewsDetailPopupWindowController::OnWindowClosed(bool onPreload) {
    WindowController::OnWindowClosed(onPreload);
    if (onPreload) return;
    const NewsDetailWindowContext& context = CurrentContext();
    context.NewsInstance->ActionInvoked.RemoveListener({this, &NewsDetailPopupWindowController::OnActionInvoked});
    NewsInteractionEvent event;
    event.NewsID = context.NewsInstance->ID();
    event.Location = context.Location;
    event.ActionInvoked = _actionInvoked;
    Core::Announce("A letter was read", event);
}

Engine::Task<> TryOpenNewsPopupTask::Execute(std::stop_token cancellation) {
    for (int shown = 0; shown < _maxNewsPopupInARow && !cancellation.stop_requested(); ++shown) {
        auto* feed = AGame::Service<NewsManager>();
        Letter letter = feed ? feed->TryToGetUnopenedPopupNewsInstance() : nullptr;
        View::WindowDetail* window = letter ? feed->OpenNewsDetailWindow(letter, NewsManager::TaskQueuePopup, true) : nullptr;
        if (!window) co_return;
        MarkCooldownSuccess();
        co_await window->WaitForClosed();
    }
}

void NewsDetailPopupWindowController::Describe(Engine::TypeBuilder<NewsDetailPopupWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Fields<&NewsDetailPopupWindowController::_newsView, &NewsDetailPopupWindowController::_isPopupToggle>();
}
void TryOpenNewsPopupTask::Describe(Engine::TypeBuilder<TryOpenNewsPopupTask>& type) {
    type.SaveName("TryOpenNewsPopupTask").Base<TaskQueue::AQueueableTaskWithCooldown>();
    type.Field<&TryOpenNewsPopupTask::_maxNewsPopupInARow>();
}
static const Engine::Described<NewsDetailPopupWindowController> window;
static const Engine::Described<TryOpenNewsPopupTask> task;

}  // namespace Orvo::News
