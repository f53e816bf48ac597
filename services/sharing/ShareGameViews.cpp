/*
 * Puts the sharing of the game on screen: a window that offers it, a button that opens this
 * window, and a queued task that opens it unasked. The views leave the decision about rewards to
 * ShareGameManager. The window generates a reward when it's prepared, displays it and passes the
 * same instance to Share. The button redraws itself when it's shown and when one of three sharing
 * events arrives.
 */
#include "engine/ui/Button.h"
#include "framework/core/events/Announce.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/ui/widgets/toasts/AInGameNotification.h"
#include "framework/ui/window/WindowController.h"
#include "services/sharing/ShareGameManager.h"

namespace Entities::ShareGame {

using Engine::Button;
using Orvo::Core::AGame;
using Orvo::StateControls::AToggleableBehaviour;

// Lets the player share the game, and shows the reward for it.
class ShareGameWindowController : public Orvo::View::WindowController<> {
public:
    // The needed fields are used without a null check in this class.
    static void Describe(Engine::TypeBuilder<ShareGameWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&ShareGameWindowController::_shareButton>().Needed();
        type.Field<&ShareGameWindowController::_isRewardAvailable>().Needed();
        type.Field<&ShareGameWindowController::_rewardDisplay>().Needed();
        type.Field<&ShareGameWindowController::_notSharedMessage>();
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        _shareButton->Clicked.AddListener({this, [this] { Share(); }});
    }
    // A successful share closes the window while its button is still disabled, so each opening has
    // to enable it and forget the last answer.
    void PrepareToOpenWindow() override {
        _shareButton->SetInteractable(true);
        _hasAnswer = false;
        _reward = AGame::Service<ShareGameManager>()->GenerateReward();
        _isRewardAvailable->SetState(_reward != nullptr, true);
        // Without a reward the display stays empty instead of keeping the one from the last
        // opening.
        _rewardDisplay->CleanDisplay();
        if (_reward) _rewardDisplay->SetRewardInstance(_reward);
    }
    void OnWindowClosed(bool onPreload) override {
        WindowController::OnWindowClosed(onPreload);
        // Closing counts as ignoring only if Share wasn't started since the window was prepared.
        // The exchange also keeps a second close from announcing the result again.
        if (onPreload || std::exchange(_hasAnswer, true)) return;
        Orvo::Core::Announce("The window for sharing was closed", EventShareGameResult{.Result = ShareGameResult::Ignored});
    }

private:
    Engine::Task<> Share() {
        _shareButton->SetInteractable(false);
        // Set before the wait, so that closing the window during it isn't reported as ignored. It
        // stays true after a canceled attempt, too.
        _hasAnswer = true;
        ShareGameResult result = co_await AGame::Service<ShareGameManager>()->Share(_reward);
        // Unknown closes the window like a success. Only Canceled leaves it open for another
        // attempt.
        if (result != ShareGameResult::Canceled) co_return CloseWindow();
        _shareButton->SetInteractable(true);
        Orvo::CustomUI::InGameNotifications::ShowToast(_notSharedMessage);
    }

    Engine::Ref<Button> _shareButton;
    Engine::Ref<AToggleableBehaviour> _isRewardAvailable;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Orvo::Localization::EngineLocalizedString _notSharedMessage;
    Orvo::Rewards::Reward _reward;
    bool _hasAnswer = false;
};

// Shows a button that opens ShareGameWindowController, and whether sharing is rewarded now. The settings can hide the button if no reward is
// available, or if the player has never seen the window.
class ShareGameButtonActivator : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ShareGameButtonActivator>& type) {
        using Self = ShareGameButtonActivator;
        type.Base<AViewBehaviour>();
        // None of these is marked as needed, so OnCreate and Refresh test each pointer before
        // using it.
        type.Fields<&Self::_button, &Self::_hideUntilPopupShown, &Self::_hideWhenRewardUnavailable, &Self::_buttonActive, &Self::_rewardActive,
                    &Self::_rewardDisplay>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_button) _button->Clicked.AddListener({this, [] { AGame::Service<ShareGameManager>()->ShowShareGameWindow(); }});
        ListenTo<EventShareGameClicked>();
        ListenTo<EventShareGameWindowOpened>();
        ListenTo<EventShareGameRewardClaimed>();
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        Refresh();
    }

private:
    template <class TEvent>
    void ListenTo() {
        AGame::GlobalEventAggregator().Register<TEvent>({this, &ShareGameButtonActivator::Refresh});
    }
    void Refresh() {
        auto* manager = AGame::Service<ShareGameManager>();
        if (!manager) return;
        bool hasReward = manager->IsRewardAvailable();
        // With both settings on, a player who has seen the window but can't get a reward now sees
        // no button. With both off, the button is active in either case.
        bool isKnown = manager->HasShownPopUp() || !_hideUntilPopupShown;
        if (_buttonActive) _buttonActive->SetState(isKnown && (hasReward || !_hideWhenRewardUnavailable));
        if (_rewardActive) _rewardActive->SetState(hasReward);
        if (!_rewardDisplay) return;
        _rewardDisplay->CleanDisplay();
        // IsRewardAvailable means that GetCurrentReward isn't null, which the dereference relies
        // on.
        if (hasReward) _rewardDisplay->DisplayRewardGenerator(*manager->GetCurrentReward());
    }

    Engine::Ref<Button> _button;
    bool _hideUntilPopupShown = false;
    bool _hideWhenRewardUnavailable = false;
    Engine::Ref<AToggleableBehaviour> _buttonActive;
    Engine::Ref<AToggleableBehaviour> _rewardActive;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplay;
};

class TryShowShareGameWindowTask : public Orvo::TaskQueue::AQueueableTaskWithCooldown {
public:
    static void Describe(Engine::TypeBuilder<TryShowShareGameWindowTask>& type) {
        type.Base<Orvo::TaskQueue::AQueueableTaskWithCooldown>();
        type.Field<&TryShowShareGameWindowTask::_afterEvolution>();
    }
    Engine::Task<> Execute(std::stop_token) override {
        auto* manager = AGame::Service<ShareGameManager>();
        if (!manager) co_return;
        auto* window = _afterEvolution ? manager->TryShowShareGameWindowAfterEvolution() : manager->TryShowShareGameWindowAfterLevel();
        // A refused attempt ends here, before the cooldown is marked. Otherwise the task lasts
        // until the player has closed the window.
        if (!window) co_return;
        MarkCooldownSuccess();
        co_await window->WaitForClosed();
    }

private:
    bool _afterEvolution = false;
};

}  // namespace Entities::ShareGame
