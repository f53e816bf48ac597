/*
 * Declares the components that show challenges: a scrolling list with one button per challenge, a
 * button that opens the list, and components for the progress, rewards and score of a single
 * challenge. The latter derive from ASeasonModuleComponent, which ties each of them to one type of
 * season module. Their Refresh() overrides bring the display up to date, while rules such as
 * whether a run may start or a reward may be claimed stay in the modules.
 */
#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "liveops/challenges/ChallengeScores.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Engine {
// Forward declarations are enough here, because the classes below hold these types only through
// Engine::Ref. A source file that calls their methods must include the full headers.
class Button;
}
namespace Entities::Level {
class MutatorListDisplay;
}
namespace Entities::Unlockables {
class LockedDisplayView;
}
namespace Entities::WorldProgress {
class StageDisplay;
}
namespace Orvo::CustomUI {
class AnimatedProgressBarController;
}
namespace Orvo::Rewards {
class RewardGeneratorDisplayController;
}
namespace Orvo::Seasonality {
class SeasonController;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

// Views of challenges. All fields are optional, so that designers can leave out what doesn't fit.
namespace Entities::Seasonality {

using Orvo::Seasonality::ASeasonModuleComponent;

// Shows one challenge of the list, or an empty entry for a future challenge.
class ChallengeButtonController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ChallengeButtonController>& type);
    void SetChallengeModule(CheckpointChallengeModule* challenge);

protected:
    void OnCreate() override;

private:
    void OnClicked();

    Engine::Ref<Orvo::Seasonality::SeasonController> _seasonController;
    Orvo::View::ToggleRef _isEmptyToggle;
    Orvo::View::ToggleRef _isUnlockedToggle;
    Engine::Ref<Unlockables::LockedDisplayView> _lockedDisplayView;
    Engine::Ref<Engine::Button> _button;
    // An Engine::Ref can become empty while it is held; the challenge module tests its own
    // references for this after it has notified others. Check it before use.
    Engine::Ref<CheckpointChallengeModule> _challenge;
};

// Lists all challenges that are active or announced.
class ChallengeScrollerController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ChallengeScrollerController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();

    Orvo::CustomUI::DynamicStageObjectList<ChallengeButtonController> _entries;
    std::vector<Engine::Ref<Orvo::Seasonality::SeasonModuleID>> _challengeModuleIDs;
    int _comingSoonEntriesCount = 2;
};

// Opens the challenges. Visible while they are unlocked and one is active.
class ChallengesButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ChallengesButton>& type);

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void Refresh();
    Engine::Task<> RefreshInNextFrame();  // views can't be added while a screen is being shown
    // Neither handler waits for the task, and each signal starts another one. Several can
    // therefore finish in the same frame, so Refresh() must give the same result when it runs
    // repeatedly.
    void OnUnlocked() { RefreshInNextFrame(); }
    void OnSeasonStateChanged(SeasonInstance&, SeasonState) { RefreshInNextFrame(); }
    void OnClicked();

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
    void TerminateModule() override;

private:
    // Takes the direction as a parameter, so that adding and removing the listeners stay together
    // in one method. A listener added for only one direction would break the pair.
    void Listen(bool listen);
    // Ignores which module has changed. The answers of a challenge depend on other modules too:
    // CanAdvance() asks the progress rewards, and IsPlayActionAvailable() asks the entry cost.
    void OnNeighbourChanged(SeasonInstance*, Orvo::Seasonality::ASeasonModule&) { Refresh(); }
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
    // IsPlayActionAvailable() is also true when the player has no attempt left but can buy one. It
    // doesn't promise that TryStartRun() will succeed.
    Orvo::View::ToggleRef _isPlayActionAvailableToggle;
    Orvo::View::ToggleRef _isUnlockedToggle;
    Engine::Ref<Unlockables::LockedDisplayView> _lockedDisplayView;
    // TryToClaimIntervalReward() takes no checkpoint number and pays the earliest unclaimed one,
    // so one click handler can serve all these buttons.
    std::vector<Engine::Ref<Engine::Button>> _claimCheckpointRewardButtons;
    Orvo::View::ToggleRef _isCheckpointRewardClaimableToggle;
    Engine::Ref<Engine::Button> _advanceButton;
    // Being available and being allowed are separate conditions. With checkpoint 0, interval 10
    // and highest stage 10, IsAdvanceAvailable() is true, but CanAdvance() stays false until the
    // checkpoint reward is claimed.
    Orvo::View::ToggleRef _isAdvanceAvailableToggle;
    Orvo::View::ToggleRef _canAdvanceToggle;
    Orvo::Localization::EngineLocalizedString _unclaimedRewardsBlockAdvanceMessage;
    Engine::Ref<Level::MutatorListDisplay> _mutatorListDisplay;
    Engine::Ref<WorldProgress::StageDisplay> _stageDisplay;

    std::vector<Engine::Ref<Orvo::Seasonality::ASeasonModule>> _neighbours;
    int _shownReward = 0;
};

// Opens the explanation of a challenge when the player sees it for the first time.
class ChallengeInfoAutoOpenComponent : public ASeasonModuleComponent<CheckpointChallengeModule> {
protected:
    // HasSeenInfo() reads the persistent entry, so an explanation seen in one season also counts
    // as seen in the next. Without a persistence provider there is no entry, and the answer stays
    // false.
    void InitializeModule() override;
};

// Shows the reward for a victory.
class ChallengeRunRewardsComponent : public ASeasonModuleComponent<ChallengeRunRewardsModule> {
public:
    static void Describe(Engine::TypeBuilder<ChallengeRunRewardsComponent>& type);
    // BuildRewardContext() of the module returns null if the season has no challenge, and both
    // reward generators can be unset.
    void Refresh() override;

private:
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplay;
};

// Shows a total and a best score. It is tied to the base AChallengeScoreModule, so it doesn't
// depend on how a particular challenge counts points.
class ChallengeScoreComponent : public ASeasonModuleComponent<AChallengeScoreModule> {
public:
    static void Describe(Engine::TypeBuilder<ChallengeScoreComponent>& type);
    void Refresh() override;

private:
    Orvo::View::TextRef _totalScoreText;
    Orvo::View::TextRef _bestScoreText;
};

}  // namespace Entities::Seasonality
