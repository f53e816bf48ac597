/*
 * Connects challenge modules to widgets, and clicks to actions of the modules. ChallengesButton
 * opens the manager's window; ChallengeScrollerController looks up the configured challenges and
 * hands each one, or null, to a ChallengeButtonController, which opens the challenge's own window.
 * The module components show a single challenge and read its values again from Module() at each
 * Refresh. CheckpointChallengeModuleComponent also depends on order: InitializeModule puts the
 * progress bar at the last seen stage, so that the next Refresh can move it from there to the
 * current one.
 */
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/stats/features/LockedDisplayView.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/progress/ProgressBars.h"
#include "framework/ui/widgets/toasts/AInGameNotification.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/run/ALevelMutator.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/level/view/ui/MutatorViews.h"
#include "game/meta/world/StageDisplay.h"
#include "liveops/challenges/ChallengeEntryCostModule.h"
#include "liveops/challenges/ChallengeProgressRewards.h"
#include "liveops/challenges/ChallengeScores.h"
#include "liveops/challenges/ChallengesManager.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/SeasonController.h"

// Views of challenges. All fields are optional, so that designers can leave out what doesn't fit.
namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::Rewards::ClaimState;
using Orvo::Seasonality::ASeasonModuleComponent;
using Orvo::Seasonality::SeasonalityManager;
using Orvo::View::SetNumber;
using Orvo::View::SetText;
using Orvo::View::SetToggle;

// Shows one challenge of the list, or an empty entry for a future challenge.
class ChallengeButtonController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ChallengeButtonController>& type) {
        using Self = ChallengeButtonController;
        type.Fields<&Self::_seasonController, &Self::_isEmptyToggle, &Self::_isUnlockedToggle, &Self::_lockedDisplayView, &Self::_button>();
    }
    // Null stands for a challenge that is still to come. Each widget is set in both cases, so an
    // entry can switch between a challenge and an empty one without keeping anything of its former
    // content.
    void SetChallengeModule(CheckpointChallengeModule* challenge) {
        _challenge = challenge;
        SetToggle(_isEmptyToggle, !challenge, true);
        // An empty entry counts as not unlocked, but gets no unlock requirement below, since there
        // is no challenge to take it from.
        SetToggle(_isUnlockedToggle, challenge && challenge->IsUnlocked(), true);
        if (_lockedDisplayView)
            _lockedDisplayView->SetLockedWithCondition(challenge && !challenge->IsUnlocked() ? challenge->UnlockRequirement() : nullptr);
        if (_seasonController) _seasonController->SetSeason(challenge ? challenge->ParentSeason() : nullptr);
    }

protected:
    void OnCreate() override {
        if (_button) _button->Clicked.AddListener({this, &ChallengeButtonController::OnClicked});
    }

private:
    void OnClicked() {
        // A click on an empty entry does nothing. The callback gets the window's result, which
        // decides whether the list stays open.
        if (_challenge) _challenge->OpenWindow({this, &ChallengeButtonController::OnWindowClosed});
    }
    // If the challenge's window was closed with true, closes the window with the list, too.
    void OnWindowClosed(const Orvo::View::WindowReturnData& answer) {
        // The pointer is null if the result holds no bool, and the list then stays open, just as
        // it does for false.
        const bool* closesList = answer.TryCastResult<bool>();
        auto* list = GetObject().GetComponentInParent<Orvo::View::BaseWindowController>();
        if (closesList && *closesList && list) list->CloseWindowImmediately();
    }

    Engine::Ref<Orvo::Seasonality::SeasonController> _seasonController;
    Orvo::View::ToggleRef _isEmptyToggle;
    Orvo::View::ToggleRef _isUnlockedToggle;
    Engine::Ref<Unlockables::LockedDisplayView> _lockedDisplayView;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<CheckpointChallengeModule> _challenge;
};

// Lists the challenges that are upcoming, announced or in progress, followed by empty entries for future ones.
class ChallengeScrollerController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ChallengeScrollerController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&ChallengeScrollerController::_entries>();
        type.Field<&ChallengeScrollerController::_challengeModuleIDs>().Needed();
        type.Field<&ChallengeScrollerController::_sortsByStart>();
        // Refresh adds this count to an unsigned size; a negative number could wrap around there
        // and ask for an enormous list.
        type.Field<&ChallengeScrollerController::_comingSoonEntriesCount>().AtLeast(0);
    }

protected:
    // Creates all entries in advance, because views can't be added while the window is being shown.
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        // This is the largest number of entries that Refresh can need, because each ID yields at
        // most one challenge: three IDs and two empty entries make five.
        _entries.UpdateActiveStates(static_cast<int>(_challengeModuleIDs.size()) + _comingSoonEntriesCount);
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        if (auto* seasons = AGame::Service<SeasonalityManager>())
            ListenWhileShown(seasons->SeasonsRefreshed, {this, &ChallengeScrollerController::Refresh});
        // The signal is heard only while the view is shown, so changes from the time before must
        // be picked up here.
        Refresh();
    }

private:
    // Builds the list anew from the configured IDs. An ID without a matching season is left out
    // and leaves no gap: if one of three IDs is found and _comingSoonEntriesCount is 2, the list
    // has one challenge and two empty entries. Without a SeasonalityManager, only the empty ones
    // remain.
    void Refresh() {
        auto* seasons = AGame::Service<SeasonalityManager>();
        std::vector<CheckpointChallengeModule*> challenges;
        for (const auto& id : _challengeModuleIDs) {
            auto isWanted = [&](const CheckpointChallengeModule& challenge) { return challenge.ID() == id.Get(); };
            auto isUpcomingOrRunning = [](const SeasonInstance& season) {
                // Compares states by their order in SeasonState, so announced seasons must lie
                // between Upcoming and InProgress there. A new state put between these two would
                // be listed as well.
                return season.CurrentState() >= SeasonState::Upcoming && season.CurrentState() <= SeasonState::InProgress;
            };
            if (auto* found = seasons ? seasons->TryGetModule<CheckpointChallengeModule>(isWanted, isUpcomingOrRunning) : nullptr)
                challenges.push_back(found);
        }
        // Must run before the null entries are added, because the projection dereferences each
        // pointer. The sort is stable, so challenges that start at the same time keep the order of
        // _challengeModuleIDs.
        if (_sortsByStart) std::ranges::stable_sort(challenges, {}, [](const auto* challenge) { return challenge->ParentSeason()->StartDate(); });
        challenges.resize(challenges.size() + _comingSoonEntriesCount, nullptr);
        _entries.ShowAll(challenges, &ChallengeButtonController::SetChallengeModule);
    }

    Orvo::CustomUI::DynamicStageObjectList<ChallengeButtonController> _entries;
    std::vector<Engine::Ref<Orvo::Seasonality::SeasonModuleID>> _challengeModuleIDs;
    bool _sortsByStart = false;  // lists the challenges in the order in which they begin, not in that of _challengeModuleIDs
    int _comingSoonEntriesCount = 2;
};

// Opens the challenges. Visible while they are unlocked and one is active.
class ChallengesButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ChallengesButton>& type) {
        type.Field<&ChallengesButton::_button>().Needed();
        type.Field<&ChallengesButton::_isAvailableToggle>();
    }

protected:
    void OnCreate() override {
        if (_button) _button->Clicked.AddListener({this, &ChallengesButton::OnClicked});
    }
    void OnEnable() override {
        if (auto* challenges = AGame::Service<ChallengesManager>()) challenges->OnUnlockedSignal().AddListener({this, &ChallengesButton::OnUnlocked});
        if (auto* seasons = AGame::Service<SeasonalityManager>())
            seasons->SeasonStateChanged.AddListener({this, &ChallengesButton::OnSeasonStateChanged});
        // Sets the toggle at once, because the listeners above only report later changes.
        Refresh();
    }

private:
    void Refresh() {
        auto* challenges = AGame::Service<ChallengesManager>();
        auto* seasons = AGame::Service<SeasonalityManager>();
        // All conditions must hold, and a missing service counts as not available. An active
        // season alone isn't enough while the challenges are locked, nor is the unlock without an
        // active CheckpointChallengeModule.
        SetToggle(_isAvailableToggle, challenges && challenges->IsUnlocked() && seasons && seasons->TryGetActiveModule<CheckpointChallengeModule>(),
                  true);
    }
    // Views can't be added while a screen is being shown.
    Engine::Task<> RefreshInNextFrame() {
        // Waiting also means that Refresh reads the state as it is one frame after the signal, not
        // as it was when the signal came. The signal's arguments are therefore not needed.
        co_await Engine::NextFrame();
        Refresh();
    }
    void OnUnlocked() { RefreshInNextFrame(); }
    void OnSeasonStateChanged(SeasonInstance&, SeasonState) { RefreshInNextFrame(); }
    void OnClicked() {
        auto* challenges = AGame::Service<ChallengesManager>();
        if (challenges && challenges->ChallengeWindow()) challenges->ChallengeWindow()->OpenWindow();
    }

    Engine::Ref<Engine::Button> _button;
    Orvo::View::ToggleRef _isAvailableToggle;
};

// Shows the player's progress in a challenge, and the buttons to play, claim and advance.
class CheckpointChallengeModuleComponent : public ASeasonModuleComponent<CheckpointChallengeModule> {
public:
    static void Describe(Engine::TypeBuilder<CheckpointChallengeModuleComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;

private:
    void ShowProgress();
    void ShowCheckpointReward();
    void OnPlayButtonClicked();
    void OnAdvanceButtonClicked();
    void OnClaimCheckpointRewardButtonClicked();

    Orvo::View::TextRef _currentCheckpointText;
    Orvo::View::TextRef _currentTotalStageText;
    Engine::Ref<Orvo::CustomUI::AnimatedProgressBarController> _progressBar;
    Orvo::View::TextRef _progressText;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _checkpointReward;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _checkpointRewardState;
    Engine::Ref<Engine::Button> _playButton;
    Orvo::View::ToggleRef _isPlayActionAvailableToggle;
    Orvo::View::ToggleRef _isUnlockedToggle;
    Engine::Ref<Unlockables::LockedDisplayView> _lockedDisplayView;
    std::vector<Engine::Ref<Engine::Button>> _claimCheckpointRewardButtons;
    Orvo::View::ToggleRef _isCheckpointRewardClaimableToggle;
    Engine::Ref<Engine::Button> _advanceButton;
    Orvo::View::ToggleRef _isAdvanceAvailableToggle;
    Orvo::View::ToggleRef _canAdvanceToggle;
    Orvo::Localization::EngineLocalizedString _unclaimedRewardsBlockAdvanceMessage;
    Engine::Ref<Level::MutatorListDisplay> _mutatorListDisplay;
    Engine::Ref<WorldProgress::StageDisplay> _stageDisplay;

    // Tier of the checkpoint reward that was displayed last, or 0 after initialization.
    // ShowCheckpointReward compares with it to avoid building the same display again at each
    // Refresh.
    int _shownReward = 0;
};

// Opens the explanation of a challenge when the player sees it for the first time.
class ChallengeInfoAutoOpenComponent : public ASeasonModuleComponent<CheckpointChallengeModule> {
protected:
    void InitializeModule() override {
        // A challenge that is still locked doesn't open its explanation. The check is made only at
        // initialization, so an unlock while this component is in use doesn't open it either.
        if (Module()->IsUnlocked() && !Module()->HasSeenInfo()) Module()->OpenInfoWindow();
    }
};

// Shows the reward for a victory.
class ChallengeRunRewardsComponent : public ASeasonModuleComponent<ChallengeRunRewardsModule> {
public:
    static void Describe(Engine::TypeBuilder<ChallengeRunRewardsComponent>& type) {
        type.Base<ABaseSeasonModuleComponent>().Field("rewardDisplay", &ChallengeRunRewardsComponent::_rewardDisplay).Needed();
    }
    void Refresh() override {
        ASeasonModuleComponent::Refresh();
        // Builds the context for a victory, whatever the player's last result was, because the
        // view announces what a win would bring.
        auto context = Module() && _rewardDisplay ? Module()->BuildRewardContext(Level::RunResultType::Win) : nullptr;
        // Returns before the display is cleaned, so without a module or context the rewards shown
        // before stay visible.
        if (!context) return;
        // Cleaned once before the loop, not inside it, since both generators add to the same
        // display. Either generator may be null and is then skipped.
        _rewardDisplay->CleanDisplay();
        for (const auto* generator : {Module()->RunRewardGenerator(), Module()->SuccessfulRunRewardGenerator()}) {
            if (generator) _rewardDisplay->DisplayRewardGenerator(*generator, context.get());
        }
    }

private:
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplay;
};

// Shows the total and best score of a season. It works with the abstract AChallengeScoreModule, so
// the same view serves scores from stages and scores from boss damage.
class ChallengeScoreComponent : public ASeasonModuleComponent<AChallengeScoreModule> {
public:
    static void Describe(Engine::TypeBuilder<ChallengeScoreComponent>& type) {
        type.Base<ABaseSeasonModuleComponent>();
        type.Fields<&ChallengeScoreComponent::_totalScoreText, &ChallengeScoreComponent::_bestScoreText>();
    }
    void Refresh() override {
        ASeasonModuleComponent::Refresh();
        if (!Module()) return;
        // The amount has no currency; CurrencyAmount is used here only to format the number.
        SetText(_totalScoreText, CurrencyAmount(nullptr, Module()->TotalScore()).GetFormattedValue());
        SetText(_bestScoreText, CurrencyAmount(nullptr, Module()->BestScore()).GetFormattedValue());
    }

private:
    Orvo::View::TextRef _totalScoreText;
    Orvo::View::TextRef _bestScoreText;
};

void CheckpointChallengeModuleComponent::InitializeModule() {
    using Self = CheckpointChallengeModuleComponent;
    // All rewards may have been taken before an update made the challenge advance automatically.
    if (Module()->AutoAdvance()) Module()->Advance();
    // Forgets the tier shown for an earlier module, so that an equal tier of the new one isn't
    // mistaken for a reward already on display.
    _shownReward = 0;
    // Rewards and attempts have their own modules with their own signals, so changes there must be
    // listened to separately. Both modules are optional.
    if (auto* rewards = Module()->TryGetModule<AChallengeProgressRewardsModule>()) ListenTo(rewards->StateChanged);
    if (auto* attempts = Module()->TryGetModule<ChallengeEntryCostModule>()) ListenTo(attempts->StateChanged);
    if (_progressBar) {
        int interval = Module()->CheckpointStageInterval();
        // Starts the bar where the player last saw it. With an interval of 10, a last seen stage
        // index of 12 and a next one of 15, it jumps to 0.2 here, and ShowProgress then sets 0.5.
        // The interval must not be 0, as it is a divisor here and in Refresh.
        _progressBar->JumpToProgress(static_cast<float>(Module()->LastSeenStageIndex() % interval) / static_cast<float>(interval));
    }
    ListenToClicks(_playButton, {this, &Self::OnPlayButtonClicked});
    ListenToClicks(_advanceButton, {this, &Self::OnAdvanceButtonClicked});
    for (const auto& button : _claimCheckpointRewardButtons) ListenToClicks(button, {this, &Self::OnClaimCheckpointRewardButtonClicked});
}

void CheckpointChallengeModuleComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    CheckpointChallengeModule* challenge = Module();
    if (!challenge) return;
    // Integer division groups the stages, and 1 is added because players count from 1: with an
    // interval of 10, indices 0 to 9 belong to checkpoint 1 and index 10 to checkpoint 2.
    SetNumber(_currentCheckpointText, challenge->CurrentStageIndex() / challenge->CheckpointStageInterval() + 1);
    SetNumber(_currentTotalStageText, challenge->NextStageIndex() + 1);
    ShowProgress();
    ShowCheckpointReward();
    SetToggle(_isPlayActionAvailableToggle, challenge->IsPlayActionAvailable());
    SetToggle(_isUnlockedToggle, challenge->IsUnlocked());
    SetToggle(_isCheckpointRewardClaimableToggle, challenge->IsCheckpointRewardClaimable());
    SetToggle(_isAdvanceAvailableToggle, challenge->IsAdvanceAvailable());
    SetToggle(_canAdvanceToggle, challenge->CanAdvance());
    if (_lockedDisplayView) _lockedDisplayView->SetLockedWithCondition(challenge->IsUnlocked() ? nullptr : challenge->UnlockRequirement());
    if (_mutatorListDisplay) _mutatorListDisplay->DisplayMutators(challenge->LevelMutators());
    // Returns early, so anything that doesn't depend on the stage display has to be refreshed
    // above this line.
    if (!_stageDisplay) return;
    auto next = challenge->GenerateLevelContext();
    // A context without a stage definition has no stage to show, so the display is hidden and
    // SetStage is skipped.
    _stageDisplay->GetObject().SetActive(next->StageDefinition());
    if (next->StageDefinition()) _stageDisplay->SetStage(next->Stage(), Level::StageDiffMode::Normal);
}

// Shows the number of stages since the last checkpoint. A full bar stays full until the player has claimed the reward.
void CheckpointChallengeModuleComponent::ShowProgress() {
    int interval = Module()->CheckpointStageInterval(), stage = Module()->NextStageIndex();
    // At a checkpoint the remainder drops to 0: with an interval of 10, next index 20 would show
    // 0/10 although the reward is waiting. While it is claimable, the text and bar show 10/10
    // instead.
    int wonStages = Module()->IsCheckpointRewardClaimable() ? interval : stage % interval;
    SetText(_progressText, fmt::format("{}/{}", wonStages, interval));
    if (_progressBar) _progressBar->SetProgress(static_cast<float>(wonStages) / static_cast<float>(interval));
    // Stored after the bar got its new target, so that InitializeModule starts from this stage the
    // next time.
    Module()->SetLastSeenStageIndex(stage);
}

void CheckpointChallengeModuleComponent::ShowCheckpointReward() {
    auto context = Module()->CurrentCheckpointRewardGeneratorContext();
    if (_checkpointRewardState) {
        _checkpointRewardState->ApplyState(Module()->IsCheckpointRewardClaimable() ? ClaimState::Claimable : ClaimState::NotClaimable);
    }
    // The exchange stores the new tier and returns the old one, so an unchanged tier ends here. It
    // comes last in the condition: without a display or generator the tier isn't recorded, and a
    // reward that was never drawn doesn't count as shown. The claim state above is applied first
    // because it can change while the tier stays the same.
    if (!_checkpointReward || !Module()->CheckpointRewardGenerator() || std::exchange(_shownReward, context.Tier) == context.Tier) return;
    _checkpointReward->CleanDisplay();
    _checkpointReward->DisplayRewardGenerator(*Module()->CheckpointRewardGenerator(), &context);
}

// Tries the possible actions in a fixed order. While an advance is available no run starts, and
// the click advances only if the challenge does so automatically; otherwise the advance button is
// needed. Next it tries to start a run, and only if that fails does it look at the attempts.
void CheckpointChallengeModuleComponent::OnPlayButtonClicked() {
    Engine::Ref<CheckpointChallengeModule> challenge = Module();
    if (!challenge || !challenge->IsUnlocked()) return;
    if (challenge->IsAdvanceAvailable()) {
        if (challenge->AutoAdvance()) challenge->Advance();
    } else if (challenge->TryStartRun()) {
        // Windows close only after the run has really started, so a failed start leaves the player
        // where they were.
        if (auto* windows = AGame::Service<Orvo::View::WindowManager>()) windows->CloseAllWindowsImmediately();
    } else if (auto* attempts = challenge->HasAttemptAvailable() ? nullptr : challenge->ParentSeason()->TryGetModule<ChallengeEntryCostModule>()) {
        attempts->OpenPurchaseWindow();  // even if no attempt is for sale, because the window shows when there are new ones
    }
}

void CheckpointChallengeModuleComponent::OnAdvanceButtonClicked() {
    // Module() is read again after the failed Advance, because that call may have changed it. The
    // message appears only if an advance is still available, which means that unclaimed rewards
    // hold it back; in other cases the click has no visible effect.
    if (!Module() || Module()->Advance() || !Module() || !Module()->IsAdvanceAvailable()) return;
    Orvo::CustomUI::InGameNotifications::ShowToast(_unclaimedRewardsBlockAdvanceMessage);
}

void CheckpointChallengeModuleComponent::OnClaimCheckpointRewardButtonClicked() {
    // Checked again at the click, because the buttons' toggle only reflects the last Refresh and
    // several buttons share this handler.
    if (Module() && Module()->IsCheckpointRewardClaimable()) {
        Module()->TryToClaimIntervalReward(std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>());
    }
}

void CheckpointChallengeModuleComponent::Describe(Engine::TypeBuilder<CheckpointChallengeModuleComponent>& type) {
    using Self = CheckpointChallengeModuleComponent;
    type.Base<ABaseSeasonModuleComponent>();
    type.Fields<&Self::_currentCheckpointText, &Self::_currentTotalStageText, &Self::_progressBar, &Self::_progressText, &Self::_checkpointReward,
                &Self::_playButton, &Self::_isPlayActionAvailableToggle, &Self::_isUnlockedToggle, &Self::_lockedDisplayView,
                &Self::_claimCheckpointRewardButtons, &Self::_isCheckpointRewardClaimableToggle, &Self::_advanceButton,
                &Self::_isAdvanceAvailableToggle, &Self::_canAdvanceToggle, &Self::_unclaimedRewardsBlockAdvanceMessage, &Self::_mutatorListDisplay,
                &Self::_stageDisplay>();
    // The two names match the only values that ShowCheckpointReward applies, so a widget used here
    // needs no other states.
    type.Field<&Self::_checkpointRewardState>().Shows({"Claimable", "NotClaimable"});
}
// ChallengeInfoAutoOpenComponent has no fields and no Describe of its own, so this static object
// names the type to the engine instead.
static const Engine::Described<ChallengeInfoAutoOpenComponent> described;

}  // namespace Entities::Seasonality
