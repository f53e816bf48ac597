#include "services/news/NewsDetailWindow.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "services/cloud/BaseCloudSaveManager.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"
#include "services/news/NewsViews.h"

namespace Orvo::News {

using Core::AGame;

// Shows one letter, which marks it as read.
class NewsDetailPopupWindowController : public View::WindowController<NewsDetailWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<NewsDetailPopupWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&NewsDetailPopupWindowController::_newsView>().Needed("News view is missing!");
        type.Fields<&NewsDetailPopupWindowController::_isPopupToggle, &NewsDetailPopupWindowController::_cameByItselfToggle>();
    }

protected:
    void PrepareToOpenWindow(const NewsDetailWindowContext& context) override {
        WindowController::PrepareToOpenWindow(context);
        _actionInvoked = false;
        _subscriptions.End();
        _subscriptions.Listen(context.NewsInstance->ActionInvoked, {this, &NewsDetailPopupWindowController::OnActionInvoked});
        if (_isPopupToggle) _isPopupToggle->SetState(context.IsPopup);
        if (_cameByItselfToggle) _cameByItselfToggle->SetState(context.CameByItself);
        _newsView->SetNewsInstance(context.NewsInstance);
        AGame::The<NewsManager>().RecordNewsInstanceOpened(context.NewsInstance->ID());
    }

    // Reports the event when the window has closed, and not while it closes: a link closes the window before OnActionInvoked sets _actionInvoked.
    void OnWindowClosed(bool onPreload) override {
        WindowController::OnWindowClosed(onPreload);
        if (onPreload) return;
        const NewsDetailWindowContext& context = CurrentContext();
        NewsInteractionEvent event{.NewsID = context.NewsInstance->ID(), .Location = context.Location, .ActionInvoked = _actionInvoked};
        Core::Announce("A letter was read", event);
    }

private:
    void OnActionInvoked() { _actionInvoked = true; }

    Engine::Ref<NewsInstanceView> _newsView;
    Engine::Ref<StateControls::AToggleableBehaviour> _isPopupToggle;
    Engine::Ref<StateControls::AToggleableBehaviour> _cameByItselfToggle;
    bool _actionInvoked = false;
    Engine::Subscriptions _subscriptions;
};

Engine::Task<> GiveEndedLettersTask::Execute(std::stop_token cancellation) {
    int remaining = 2;  // number of letters that may still be shown now; further ones are shown on the next visit to Home
    Engine::Ref<NewsManager> feed = AGame::Service<NewsManager>();
    for (const Letter& letter : feed ? feed->EndedLettersWithRewards() : std::vector<Letter>()) {
        if (remaining == 0 || !feed || cancellation.stop_requested()) co_return;
        Rewards::MultiRewardInstance rewards;
        auto claimResult = std::make_shared<Rewards::ClaimResultContext>();
        int count = 0;
        CloudSave::ICloudSaveData::ChangeAutomatically([&] { count = ARewardNewsComponent::InvokeAllSilently(letter, rewards, *claimResult); });
        if (count == 0) continue;  // a reward that can't be claimed doesn't block the next letters
        --remaining;
        _hasInterrupted = true;
        if (auto* window = feed->OpenNewsDetailWindow(letter, NewsManager::TaskQueuePopup, true, true)) {
            TaskQueue::IgnoreEarlyTaps(*window);
            co_await window->WaitForClosed();
        }
        if (auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>()) claimer->PerformClaimVisuals(claimResult);
    }
}

// Opens the next unread letter that is marked as a popup, and waits until the player closes it. Returns false if there is none.
static Engine::Task<bool> ShowNextLetter(bool onlyWithRewards) {
    auto* feed = AGame::Service<NewsManager>();
    Letter letter = feed ? feed->TryToGetUnopenedPopupNewsInstance(onlyWithRewards) : nullptr;
    View::WindowDetail* window = letter ? feed->OpenNewsDetailWindow(letter, NewsManager::TaskQueuePopup, true) : nullptr;
    if (!window) co_return false;
    TaskQueue::IgnoreEarlyTaps(*window);
    co_await window->WaitForClosed();
    co_return true;
}

// Opens the next unread popup letter with earned rewards. Runs in data/taskQueues/home.
class OpenEarnedLettersTask : public TaskQueue::AQueueableTask {
public:
    bool WaitsForOtherWindows() const override { return true; }
    bool Interrupts() const override { return true; }
    Engine::Task<> Execute(std::stop_token) override { _hasInterrupted = co_await ShowNextLetter(true); }
};

// Opens unread letters that are marked as popups, one after the other.
class TryOpenNewsPopupTask : public TaskQueue::AQueueableTaskWithCooldown {
public:
    static void Describe(Engine::TypeBuilder<TryOpenNewsPopupTask>& type) {
        type.SaveName("TryOpenNewsPopupTask").Base<TaskQueue::AQueueableTaskWithCooldown>();
        type.Field<&TryOpenNewsPopupTask::_maxNewsPopupInARow>();
    }

    Engine::Task<> Execute(std::stop_token cancellation) override {
        for (int shownCount = 0; shownCount < _maxNewsPopupInARow && !cancellation.stop_requested(); ++shownCount) {
            if (!co_await ShowNextLetter(false)) co_return;
            MarkCooldownSuccess();
        }
    }

private:
    int _maxNewsPopupInARow = 1;
};

static const Engine::Described<GiveEndedLettersTask, OpenEarnedLettersTask> described;

}  // namespace Orvo::News
