#pragma once

#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "liveops/quests/QuestPointTrack.h"

// Views of quests. All fields are optional, so that designers can leave out what they don't want to show.
namespace Orvo::QuestSystem {

using Orvo::View::TextRef;
using Orvo::View::ToggleRef;

enum class QuestDisplayState { InProgress = 0, Claimable = 1, Claimed = 2, Expired = 3 };
enum class ProgressDotState { Locked = 0, InProgress = 1, Claimable = 2, Completed = 3 };

// A row in a list of quests.
class QuestDisplay : public AQuestDisplay {
public:
    static void Describe(Engine::TypeBuilder<QuestDisplay>& type);
    void Show(const Quest& quest) override;
    bool ShowsClaimed() const override;
    bool TryShowExpired() override;

protected:
    void OnCreate() override;

private:
    void ShowChain();
    void ShowGoButton(bool isOther);
    void OnClaimClicked();
    void OnGoClicked();
    void OnSwapClicked();
    bool IsAnimating() const { return _claimAnimation.IsPlaying() || _switchOutAnimation.IsPlaying(); }
    Engine::Task<> Claim(Quest quest);
    Engine::Task<> Swap(Quest quest);

    // The first two are played before the row shows a new state or another quest, so that the player sees which quest was claimed or swapped.
    Tweening::TweenAnimationField _claimAnimation, _switchOutAnimation, _switchInAnimation;
    Engine::Ref<Localization::LocalizeStringEvent> _title;
    Engine::Ref<Engine::Image> _picture;
    Engine::Ref<CustomUI::AnimatedProgressBarController> _progressBar;
    Engine::Ref<CustomUI::ProgressBarSegmentsController> _progressSteps;  // used if the goal has few steps
    TextRef _progressText;
    TextRef _percentageText;
    TextRef _pointsText;
    ToggleRef _hasPointsToggle;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<StateControls::AMultiStateBehaviour> _state;
    Engine::Ref<Rewards::RewardsInfoBubbleButton> _chestInfoButton;  // shows the possible contents of a chest
    // Shows a dot for each quest of the chain. The states of the dots have the names of ProgressDotState.
    CustomUI::DynamicStageObjectList<StateControls::AMultiStateBehaviour> _chain;
    Rewards::ClaimMetaData _claimMetaData;  // how the reward is shown; null means without a window
    ToggleRef _canProgressToggle;           // off while the quest can't progress
    ToggleRef _canGoToggle;
    ToggleRef _canSwapToggle;
    Engine::Ref<Engine::Button> _claimButton, _goButton, _swapButton;
    Engine::Ref<View::WindowDefinition> _questionWindow;
    Engine::Ref<View::ConfirmationWindowSetup> _swapQuestion;  // asked before progress is lost
    bool _staysWhenExpired = false;                            // if true, the row stays visible when its quest has gone
    Quest _quest;
    bool _canGo = false;
    double _goBlockedUntil = std::numeric_limits<double>::lowest();
    double _claimedAt = std::numeric_limits<double>::lowest();
};

// Shows the quests of a category.
class QuestCategoryDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<QuestCategoryDisplay>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    Engine::Task<> RefreshLater();
    bool ShowsClaimed() const;
    void ShowRows(const Quests& quests);

    using Rows = CustomUI::DynamicStageObjectList<AQuestDisplay>;

    Engine::Ref<AQuestCategoryDefinition> _category;
    bool _showsFirstOnly = false;  // shows only the first quest; for quests that are done one after another
    Rows _quests;
    std::map<AQuestDisplay*, Rows> _specialRows;  // rows for quests that have their own display
    Engine::Ref<Localization::LocalizeStringEvent> _nameText;
    Engine::Ref<Localization::LocalizeStringEvent> _progress;  // {PROGRESS} is the position of the quest in its chain
    Engine::Ref<Timer::SimpleTimerView> _timer;                // shows the time until the next reset
    Engine::Ref<Timer::SimpleTimerView> _swapTimer;            // shows the time until a quest can be swapped again
    ToggleRef _isCompletedAndClaimedToggle;
    ToggleRef _hasQuestsToggle;
    ToggleRef _swapCooldownToggle;
    Engine::Task<> _delayedRefresh;
};

class QuestPointStepDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<QuestPointStepDisplay>& type);
    void Show(const std::shared_ptr<QuestPointTrack>& track, int step);

protected:
    void OnCreate() override;

private:
    void OnClicked();

    TextRef _pointsText;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<StateControls::AMultiStateBehaviour> _state;  // the states have the names of ClaimState
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Rewards::RewardsInfoBubbleButton> _chestInfoButton;
    Rewards::ClaimMetaData _claimMetaData;  // how a claimed reward is shown; if null, the reward flies to its counter
    std::shared_ptr<QuestPointTrack> _track;
    int _step = 0;
};

// A row that shows a ladder of points.
class QuestPointTrackDisplay : public AQuestDisplay {
public:
    static void Describe(Engine::TypeBuilder<QuestPointTrackDisplay>& type);
    void Show(const Quest& quest) override;
    bool ShowsClaimed() const override { return false; }

private:
    CustomUI::DynamicStageObjectList<QuestPointStepDisplay> _steps;
    Engine::Ref<CustomUI::AnimatedProgressBarController> _progressBar;
    TextRef _pointsText;
    std::shared_ptr<QuestPointTrack> _track;
};

}  // namespace Orvo::QuestSystem
