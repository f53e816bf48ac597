#include "services/news/NewsDetailWindow.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "services/cloud/BaseCloudSaveManager.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsViews.h"

namespace Orvo::News {

using Core::AGame;

void NewsDetailPopupWindowController::PrepareToOpenWindow(const NewsDetailWindowContext& context) {
    WindowController::PrepareToOpenWindow(context);
    _actionInvoked = false;
    context.NewsInstance->ActionInvoked.AddListener({this, &NewsDetailPopupWindowController::OnActionInvoked});
    if (_isPopupToggle) _isPopupToggle->SetState(context.IsPopup);
    if (_cameByItselfToggle) _cameByItselfToggle->SetState(context.CameByItself);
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

Engine::Task<> GiveEndedLettersTask::Execute(std::stop_token cancellation) {
    constexpr int mostInARow = 2;  // the others wait until he comes home again
    for (int shown = 0; shown < mostInARow && !cancellation.stop_requested(); ++shown) {
        auto* feed = AGame::Service<NewsManager>();
        Letter letter = feed ? feed->TryToGetEndedLetterWithEarnings() : nullptr;
        Rewards::MultiRewardInstance rewards;
        auto shows = std::make_shared<Rewards::ClaimResultContext>();
        int count = 0;
        CloudSave::ICloudSaveData::BringByItself([&] { count = letter ? ARewardNewsComponent::InvokeAllSilently(letter, rewards, *shows) : 0; });
        if (count == 0) co_return;
        _hasInterrupted = true;
        if (auto* window = feed->OpenNewsDetailWindow(letter, NewsManager::TaskQueuePopup, true, true)) co_await window->WaitForClosed();
        if (auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>()) claimer->PerformClaimVisuals(shows);
    }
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
    type.Fields<&NewsDetailPopupWindowController::_newsView, &NewsDetailPopupWindowController::_isPopupToggle,
                &NewsDetailPopupWindowController::_cameByItselfToggle>();
}
void GiveEndedLettersTask::Describe(Engine::TypeBuilder<GiveEndedLettersTask>& type) { type.Base<AQueueableTask>(); }
void TryOpenNewsPopupTask::Describe(Engine::TypeBuilder<TryOpenNewsPopupTask>& type) {
    type.SaveName("TryOpenNewsPopupTask").Base<TaskQueue::AQueueableTaskWithCooldown>();
    type.Field<&TryOpenNewsPopupTask::_maxNewsPopupInARow>();
}
static const Engine::Described<NewsDetailPopupWindowController> window;
static const Engine::Described<GiveEndedLettersTask> giveEnded;
static const Engine::Described<TryOpenNewsPopupTask> task;

}  // namespace Orvo::News
