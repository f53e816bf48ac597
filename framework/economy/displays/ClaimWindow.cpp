/*
 * Presents rewards after a claim, either one by one, as a summary, or both in turn.
 * PrepareToOpenWindow resets the window and Initialize chooses the first view; from then on the
 * close buttons drive the sequence, because their single listener is replaced by whatever the next
 * tap has to do. The summary locks these buttons until the reveal controller signals that the
 * items are visible. A tap on an item of the summary opens its detailed view, from which the close
 * buttons lead back. A subclass closes the window after a short time, and a separate component
 * applies a state preset when a reward display changes.
 */
#include "framework/economy/displays/ClaimWindow.h"

#include "engine/Time.h"
#include "engine/input/InputGate.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/LiftedCovers.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/InfoBubbleButtons.h"

namespace Orvo::Rewards {

using Engine::Vector3;
using View::SetToggle;

void RewardSummaryRevealController::OnCreate() {
    if (_skipButton) _skipButton->Clicked.AddListener({this, &RewardSummaryRevealController::Skip});
}

void RewardSummaryRevealController::SetInitialState() {
    for (const auto& item : _effectRoot->Children()) item->GetTransform().SetLocalScale(Vector3(0));
}

void RewardSummaryRevealController::PlayRevealEffect(bool showAllAtOnce, float delay) {
    SetInitialState();
    // An earlier reveal would otherwise go on scaling the same items as the new one.
    if (_reveal) _reveal->Kill();
    Engine::Sequence& reveal = Engine::NewSequence();
    float start = delay;
    for (const auto& item : _effectRoot->Children()) {
        reveal.Insert(start, Engine::Scale(item->GetTransform(), Vector3(1), _duration).SetEase(Engine::Ease::OutBack));
        if (!showAllAtOnce) start += _interval;
    }
    // Unscaled time lets the reveal finish even if the game time is slowed down or stopped. The
    // window depends on this, because its close buttons stay locked until OnRevealed.
    reveal.SetUnscaled().SetTarget(this).OnComplete({this, &RewardSummaryRevealController::OnRevealed});
    _reveal = &reveal;
    ShowSkipButton(!showAllAtOnce);
}

// Completes the animation. If the player has tapped twice, the second tap is ignored by the buttons under the skip button. So the player can't close
// the window before the items are visible.
void RewardSummaryRevealController::Skip() {
    // Registered before the animation is completed, because completion leads to OnRevealed, which
    // hides the skip button.
    Engine::LiftedCovers::Add(_skipButton->GetObject());
    if (_reveal) _reveal->Complete();
}

void RewardSummaryRevealController::OnRevealed() {
    ShowSkipButton(false);
    EffectCompletedSignal.Dispatch();
}

void RewardSummaryRevealController::ShowSkipButton(bool isShown) const {
    if (_skipButton) _skipButton->GetObject().SetActive(isShown);
}

void RewardSummaryRevealController::Describe(Engine::TypeBuilder<RewardSummaryRevealController>& type) {
    using Self = RewardSummaryRevealController;
    // Needed because the methods use it without a null check, unlike the skip button.
    type.Field<&Self::_effectRoot>().Needed();
    type.Fields<&Self::_interval, &Self::_duration, &Self::_skipButton>();
}

// Clears what an earlier opening may have left, including close buttons that are still locked
// because a reveal didn't finish. If the context has no reward, the window stays empty, and the
// first tap on a close button closes it because the queue is empty.
void ClaimWindowController::PrepareToOpenWindow(const ClaimWindowContext& context) {
    _currentRewards.clear();
    _rewardsQueue.clear();
    _summaryDisplay->CleanDisplay();
    BindCloseButtons({this, &ClaimWindowController::OnCloseClicked});
    LockCloseButtons(false);
    if (!context.ClaimContext) return Debug::LogError("[ClaimWindowController] ClaimContext is null!", this);
    if (context.Reward) Initialize(context);
}

// Chooses the first view. For ShowBoth and three rewards, the queue starts with three entries and
// the first is shown at once. Two taps show the others, the third tap shows the summary, and the
// fourth closes the window.
void ClaimWindowController::Initialize(const ClaimWindowContext& context) {
    ClaimWindowBehavior behavior = context.MetaData ? context.MetaData->Behavior : ClaimWindowBehavior::ShowOnlySummary;
    bool hasPopups = behavior == ClaimWindowBehavior::ShowOnlyPopup || behavior == ClaimWindowBehavior::ShowBoth;
    _allowSummary = behavior != ClaimWindowBehavior::ShowOnlyPopup;
    SetToggle(_hadPopupToggle, hasPopups);
    if (context.MetaData) _visualSwitcher.ApplyPresets(context.MetaData->VisualPreset.get());
    SetToggle(_chestOpeningToggle, context.IsChestOpening);

    RewardList rewards = RewardUtils::FlattenRewardInstanceToList(StackRewards(context.Reward));
    // Hidden rewards are removed before the list is counted, so one visible reward next to a
    // hidden one is treated as a single reward.
    _currentRewards = CurrencyRewardsExtensionMethods::FilterOutHiddenRewards(std::move(rewards));
    if (hasPopups) _rewardsQueue = _currentRewards;
    // A single reward is normally shown in detail. An opened chest and ShowSimpleClaimSummary use
    // the summary even for one reward.
    bool needsSummary = _currentRewards.size() > 1 || context.IsChestOpening || behavior == ClaimWindowBehavior::ShowSimpleClaimSummary;
    if (_rewardsQueue.empty() && needsSummary) ShowSummary(false);
    else if (_rewardsQueue.empty() && !_currentRewards.empty()) ShowRewardDetailed(_currentRewards.front(), false);
    else if (!_rewardsQueue.empty()) OnCloseClicked();
}

void ClaimWindowController::OnCloseClicked() {
    if (_rewardsQueue.empty()) return CloseWindow();
    // Copied, because erase destroys the element in the queue.
    Reward next = _rewardsQueue.front();
    _rewardsQueue.erase(_rewardsQueue.begin());
    ShowRewardDetailed(next, false);
    bool endsWithSummary = _rewardsQueue.empty() && _allowSummary && _currentRewards.size() > 1;
    // Must come after ShowRewardDetailed, which binds the buttons to OnCloseClicked and would
    // replace this listener. A single reward gets no summary, since the player has just seen it.
    if (endsWithSummary) BindCloseButtons({this, [this] { ShowSummary(false); }});
}

// Shows all current rewards together. After a detailed view the items appear at once and without
// the delay for the chest, because the player has already watched the reveal.
void ClaimWindowController::ShowSummary(bool returningFromDetailed) {
    SetToggle(_detailedViewButtonToggle, false);
    BindCloseButtons({this, &ClaimWindowController::OnCloseClicked});
    _showsSummary = true;
    if (_windowState) _windowState->ApplyState(STATE_SUMMARY);
    _summaryDisplay->CleanDisplay();
    _summaryDisplay->SetRewardInstance(RewardUtils::ToMultiRewardInstance(_currentRewards));
    // Matters if there is no reveal controller. With one, LockCloseButtons switches the toggle off
    // again until the reveal is complete.
    SetToggle(_showCloseButtonToggle, true);
    if (!_rewardSummaryRevealController) return;
    LockCloseButtons(true);
    // Added before the effect starts, so that its completion can't be missed.
    _rewardSummaryRevealController->EffectCompletedSignal.AddOnce({this, &ClaimWindowController::OnRevealEffectCompleted});
    bool opensChest = !returningFromDetailed && HasContext() && CurrentContext().IsChestOpening;
    _rewardSummaryRevealController->PlayRevealEffect(returningFromDetailed, opensChest ? _chestOpeningSeconds : 0);
}

void ClaimWindowController::OnRevealEffectCompleted() { LockCloseButtons(false); }

// Shows one reward. isFromSummary decides where the close buttons lead, back to the summary or on
// through the queue, and suppresses the sound for a reward that the player has tapped.
void ClaimWindowController::ShowRewardDetailed(const Reward& reward, bool isFromSummary) {
    SetToggle(_detailedViewButtonToggle, isFromSummary);
    if (isFromSummary) BindCloseButtons({this, &ClaimWindowController::OnDetailedViewBackClicked});
    else BindCloseButtons({this, &ClaimWindowController::OnCloseClicked});
    if (!isFromSummary && !_detailedViewRevealSoundName.empty()) Audio::ISoundManager::Play(_detailedViewRevealSoundName);
    // Makes HandleGameEvent ignore taps on reward displays until the summary is shown again.
    _showsSummary = false;
    if (_windowState) _windowState->ApplyState(STATE_DETAILED);
    if (!_detailedDisplay) return;
    _detailedDisplay->CleanDisplay();
    _detailedDisplay->SetRewardInstance(reward);
}

// Removes all listeners of the buttons, so that one tap runs exactly one action. A listener added
// to these buttons elsewhere is lost at the next change of view.
void ClaimWindowController::BindCloseButtons(Engine::Action<> action) {
    for (const auto& button : _closeButtons) {
        if (!button) continue;
        button->Clicked.RemoveAllListeners();
        button->Clicked.AddListener(action);
    }
}

void ClaimWindowController::LockCloseButtons(bool isLocked) {
    for (const auto& button : _closeButtons) {
        if (button) button->SetInteractable(!isLocked);
    }
    SetToggle(_showCloseButtonToggle, !isLocked);
}

// Opens the detailed view for a reward tapped in the summary. The pointer form of any_cast returns
// null if param holds another type, and such events go to the base class.
void ClaimWindowController::HandleGameEvent(std::string_view eventID, bool& stopPropagation, const std::any& param) {
    auto* reward = std::any_cast<Reward>(&param);
    if (eventID != RewardInstanceButtonDisplay::REWARD_DISPLAY_CLICKED_EVENT || !reward || !*reward || !_detailedDisplay) {
        return WindowController::HandleGameEvent(eventID, stopPropagation, param);
    }
    // The event is consumed even while a single reward is shown, although nothing happens then.
    stopPropagation = true;
    if (!_showsSummary) return;
    // The copy shares ownership, so the reward stays alive while the displays are cleaned and
    // filled again.
    ShowRewardDetailed(Reward(*reward), true);
    // Searched only after the display has been filled with the tapped reward.
    if (auto* infoButton = _detailedDisplay->GetObject().GetComponentInChildren<InfoBubbles::AInfoBubbleButton>()) infoButton->TryShowBubble();
}

void ClaimWindowController::OnWindowOpened() {
    WindowController::OnWindowOpened();
    if (HasContext() && CurrentContext().MetaData) CurrentContext().MetaData->CallbackOnClaimWindowOpened();
}

// Starts the claim visuals when the window begins to close, not when it has closed. Without a
// claimer or a claim context the window closes without them.
void ClaimWindowController::OnWindowClosing() {
    WindowController::OnWindowClosing();
    auto* claimer = Core::AGame::Service<IGlobalRewardClaimer>();
    if (claimer && HasContext() && CurrentContext().ClaimContext) claimer->PerformClaimVisuals(CurrentContext().ClaimContext);
}

void ClaimWindowController::OnWindowClosed(bool onPreload) {
    _summaryDisplay->CleanDisplay();
    WindowController::OnWindowClosed(onPreload);
}

// Returns an example reward, which is shown if the window is opened without a context.
Core::Param ClaimWindowController::DefaultContext() const {
    auto* currencies = Currencies::CurrencyGlobalData::Instance();
    auto reward = std::make_shared<CurrencyIntRewardInstance>(currencies ? currencies->SoftCurrency.Get() : nullptr, 100);
    // The claim context must not be null, or PrepareToOpenWindow would log an error and show
    // nothing.
    return ClaimWindowContext{reward, std::make_shared<ClaimResultContext>(), std::make_shared<OpenWindowClaimMetaData>()};
}

void ClaimWindowController::Describe(Engine::TypeBuilder<ClaimWindowController>& type) {
    using Self = ClaimWindowController;
    type.Base<BaseWindowController>();
    // The summary display is used without null checks, while the other widgets are tested before
    // use and may be left out.
    type.Field<&Self::_summaryDisplay>().Needed();
    type.Fields<&Self::_windowState, &Self::_visualSwitcher, &Self::_hadPopupToggle, &Self::_closeButtons, &Self::_showCloseButtonToggle,
                &Self::_rewardSummaryRevealController, &Self::_detailedDisplay, &Self::_detailedViewButtonToggle, &Self::_chestOpeningToggle,
                &Self::_chestOpeningSeconds>();
    type.Field<&Self::_detailedViewRevealSoundName>().Names("sound");
}

// Shows a summary of the claimed rewards for _secondsShown, and then closes automatically. Closes earlier if the player touches the screen, so that it
// doesn't cover what the player does next.
class SimpleClaimWindowController : public ClaimWindowController {
public:
    static void Describe(Engine::TypeBuilder<SimpleClaimWindowController>& type) {
        type.Base<ClaimWindowController>();
        type.Field<&SimpleClaimWindowController::_secondsShown>().AtLeast(0);
    }

protected:
    void OnWindowOpening() override {
        ClaimWindowController::OnWindowOpening();
        // Set before the window listens for touches, so a touch during the opening isn't
        // overwritten. It leaves 0 here, and CloseSoon then closes the window one frame after it
        // has opened.
        _secondsLeft = _secondsShown;
        ListenWhileOpen(Engine::InputGate::Touched(), {this, &SimpleClaimWindowController::OnTouched});
    }
    void OnWindowOpened() override {
        ClaimWindowController::OnWindowOpened();
        StartRoutine(CloseSoon());
    }

private:
    void OnTouched() { _secondsLeft = 0; }  // can't close the window directly, because it may still be opening
    // Counts down in unscaled time and waits at least one frame. At 60 frames per second, 1.1
    // seconds take about 66 frames.
    Engine::Task<> CloseSoon() {
        do co_await Engine::NextFrame();
        while ((_secondsLeft -= static_cast<float>(Engine::Time::UnscaledDelta())) > 0);
        // The player may have closed the window with a button during the countdown.
        if (State() == WindowState::Opened) CloseWindow();
    }

    float _secondsShown = 1.1f;
    float _secondsLeft = 0;
};

// Applies _statePreset whenever a reward display on the same object changes its content.
class RewardDisplayUpdatedAction : public Engine::Component {
public:
    enum class TargetDisplayType { RewardDefinition = 0, RewardInstance = 1, Both = 2 };
    static void Describe(Engine::TypeBuilder<RewardDisplayUpdatedAction>& type) {
        type.Fields<&RewardDisplayUpdatedAction::_targetDisplay, &RewardDisplayUpdatedAction::_statePreset>();
    }

protected:
    // Compares each display with the kind it doesn't belong to. If _targetDisplay is
    // RewardInstance, a display of instances has the other kind RewardDefinition and is followed,
    // while a display of definitions has the other kind RewardInstance and is skipped. Both never
    // equals the other kind, so it follows every display.
    void OnCreate() override {
        for (ARewardDisplay* display : GetObject().GetComponents<ARewardDisplay>()) {
            auto otherKind =
                Engine::Is<ABaseRewardInstanceDisplay>(display) ? TargetDisplayType::RewardDefinition : TargetDisplayType::RewardInstance;
            if (_targetDisplay != otherKind) display->OnDisplayChanged.AddListener({this, &RewardDisplayUpdatedAction::OnDisplayChanged});
        }
    }

private:
    void OnDisplayChanged(ARewardDisplay&) { _statePreset.Apply(); }

    TargetDisplayType _targetDisplay = TargetDisplayType::Both;  // the displays that are followed: those of rewards, those of definitions, or both
    StateControls::StatePresetField _statePreset;
};

}  // namespace Orvo::Rewards
