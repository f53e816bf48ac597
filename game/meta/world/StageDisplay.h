#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/Fwd.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/level/view/ui/EnemyDetails.h"
#include "game/meta/world/StageInstance.h"

namespace Entities::WorldProgress {

using Level::StageInstance;
using Level::StageModeWrapper;
using Toggle = Engine::Ref<Orvo::StateControls::AToggleableBehaviour>;

enum class StarChestState { Locked = 0, Ready = 1, Claimed = 2 };

// The chest of one star. The player taps it to claim it. A new chest looks locked until its arrival was shown.
class StarChestDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<StarChestDisplay>& type);

    void Initialize(std::shared_ptr<StageInstance> stage, StageDiffMode mode, int index);
    void Clear();
    void RefreshState();
    void SetVisualState(StarChestState state);
    Orvo::Rewards::ChestDefinition* ChestDefinition() const;
    void SetOnRewardClaimed(Engine::Action<> callback) { _onRewardClaimed = std::move(callback); }

    bool IsChestArrivalUnseen() const;
    Engine::Task<> PlayChestArrivalAnimation(std::stop_token cancellation);
    // Returns true if the point lies on a chest that can be claimed.
    bool CanBeClaimedAt(const Engine::Vector2& screenPoint) const;

protected:
    void OnCreate() override;

private:
    StageModeWrapper* Wrapper() const { return _stage ? &_stage->GetModeInstance(_mode) : nullptr; }
    void OnClicked();

    Orvo::VisualPresets::VisualSwitcherBundle _chestVisual;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _state;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _arrivalTween;
    Engine::Ref<Orvo::Rewards::RewardsInfoBubbleButton> _contentButton;  // shows the content of a chest that can't be claimed yet

    std::shared_ptr<StageInstance> _stage;
    StageDiffMode _mode = StageDiffMode::Normal;
    int _index = -1;
    Engine::Action<> _onRewardClaimed;
};

// Shows the enemies of a stage.
class StageEnemiesDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<StageEnemiesDisplay>& type);
    void DisplayEnemies(const std::vector<Level::EnemyDefinition*>& enemies, Level::BiomeDefinition* biome);

private:
    Orvo::CustomUI::DynamicStageObjectList<Level::EnemyDisplay> _enemies;
};

// Shows a stage in one difficulty mode. All widgets are optional.
class StageDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<StageDisplay>& type);

    void SetStage(std::shared_ptr<StageInstance> stage, StageDiffMode mode);
    const std::shared_ptr<StageInstance>& Stage() const { return _stage; }
    Engine::Signal<> ClaimableRewardsChanged;
    // Hides the button that claims all chests. Takes effect with the next call of SetStage.
    void SetOnlyShowsChests(bool onlyShows) { _onlyShowsChests = onlyShows; }
    // Removes the stage, so that the button can't claim all its chests. Single chests can still be claimed.
    void ClearClaimAllState();

    // Shows the arrival of each new chest, one after another.
    Engine::Task<> TryPlayChestArrivalAnimations(std::stop_token cancellation);
    void MarkAllUnseenRewardsAsSeen();
    // Returns the index of the claimable chest at a point of the screen, or -1 if there is none.
    int ClaimableChestAt(const Engine::Vector2& screenPoint) const;

protected:
    void OnCreate() override;

private:
    void ShowStars(StageModeWrapper& wrapper);
    void ShowVictoryReward(const StageModeWrapper& wrapper);
    void ShowEnemies(const Level::AStageDefinition& definition);
    void ShowEnemyBonuses();
    void ShowNeededTowerLevel();
    void RefreshClaimAllButtonState();
    void OnChestClaimed(const EventStarChestClaimed& event);
    void OnClaimAllClicked();
    void OnInfoClicked();

    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Engine::Text> _numberText;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _modeMultiState;
    Toggle _isStageDiffModeUnlockedToggle;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _stageRequiredToHardModeText;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _currentStageNumberText;
    std::vector<Engine::Ref<StarChestDisplay>> _starChestDisplays;
    std::vector<Toggle> _starToggles;
    Toggle _toggleStageCleared;
    Engine::Ref<Engine::Text> _longestSurvivedTimeDisplay;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Engine::Text> _bestHealthDisplay;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _victoryRewardDisplay;
    Engine::Ref<Engine::Button> _openStageInfoWindowButton;
    Engine::Ref<Orvo::View::WindowDefinition> _stageInfoWindow;
    Engine::Ref<Orvo::View::WindowDetail> _openedInfo;
    Engine::Ref<Engine::Button> _claimAllStarChestsButton;
    Toggle _claimAllAvailableToggle;
    Engine::Ref<Engine::Text> _enemyAttackModifierText;
    Engine::Ref<Engine::Text> _enemyHealthModifierText;
    Engine::Ref<Engine::Text> _neededTowerLevelText;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _modifierFormatter;
    Engine::Ref<StageEnemiesDisplay> _stageEnemiesDisplay;
    Orvo::VisualPresets::VisualSwitcherBundle _weaknessVisual;  // shows the damage type to which the most enemies are weak
    Toggle _hasWeaknessToggle;
    Toggle _hasLongestTimeToggle, _hasBestHealthToggle;
    float _delayAfterChestArrivals = 0.3f;

    std::shared_ptr<StageInstance> _stage;
    StageDiffMode _mode = StageDiffMode::Normal;
    bool _onlyShowsChests = false;
};

}  // namespace Entities::WorldProgress
