/*
 * Shows one stage in one difficulty mode: its stars and chests, best results, victory reward,
 * enemies and their bonuses. SetStage stores the stage and the mode first, and then fills the
 * parts from them. Each StarChestDisplay works on the same stage and reports a claim through a
 * callback, while EventStarChestClaimed also reaches displays that weren't clicked. Both paths end
 * in RefreshClaimAllButtonState, which decides whether all chests can be claimed at once. The
 * controllers at the end choose a stage by the player's progress and hand it to a StageDisplay.
 */
#include "game/meta/world/StageDisplay.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/stats/modifiers/IModifier.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowDetail.h"
#include "game/level/fight/attributes/StatOwners.h"
#include "game/level/fight/flow/LevelDifficultyScaling.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/world/StageInfoWindowController.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::WorldProgress {

using Orvo::Core::AGame;
using Orvo::View::SetText;
using Orvo::View::SetToggle;

void StarChestDisplay::OnCreate() {
    if (_button) _button->Clicked.AddListener({this, &StarChestDisplay::OnClicked});
}

void StarChestDisplay::Initialize(std::shared_ptr<StageInstance> stage, StageDiffMode mode, int index) {
    _stage = std::move(stage);
    _mode = mode;
    _index = index;
    // ChestDefinition reads the stage and the index, so the fields above must be set before this
    // call.
    if (const auto* chest = ChestDefinition()) _chestVisual.ApplyPresets(&chest->VisualPreset());
    RefreshState();
}

void StarChestDisplay::Clear() {
    // With index -1 ChestDefinition returns null. The callback is dropped too, so
    // SetOnRewardClaimed has to be called after Clear, as ShowStars does.
    _index = -1;
    _stage = nullptr;
    _onRewardClaimed = {};
}

Orvo::Rewards::ChestDefinition* StarChestDisplay::ChestDefinition() const {
    // The range is checked before GetStars is indexed, because the display may be cleared or have
    // an index beyond the stars of this mode.
    bool hasChest = Wrapper() && _index >= 0 && _index < Wrapper()->GetTotalStarCount();
    return hasChest ? Wrapper()->GetStars()[_index].ChestDefinition.Get() : nullptr;
}

void StarChestDisplay::RefreshState() {
    const StageModeWrapper* wrapper = Wrapper();
    if (!wrapper) return;
    // A chest that was unlocked but not seen yet still looks locked, so that its arrival can be
    // animated later. PlayChestArrivalAnimation or MarkAllUnseenRewardsAsSeen ends this state.
    // Claimed takes precedence over both other states.
    bool isReady = wrapper->IsStarRewardUnlocked(_index) && !wrapper->IsStarRewardUnseen(_index);
    SetVisualState(wrapper->IsStarRewardClaimed(_index) ? StarChestState::Claimed : isReady ? StarChestState::Ready : StarChestState::Locked);
    if (!_contentButton) return;
    bool isClosed = ChestDefinition() && !wrapper->IsStarRewardUnlocked(_index);
    // The old contents are removed first, so a chest that has been unlocked since the last refresh
    // no longer offers its preview. Only a chest whose star is still locked gets new data.
    _contentButton->Data = std::nullopt;
    if (!isClosed) return;
    // The fraction becomes a whole percentage: 0.333 gives 33.3, which is rounded to 33.
    std::string health = Orvo::Utils::FormatHelper::FormatPercent(std::round(wrapper->GetStars()[_index].HealthFractionRequirement * 100));
    _contentButton->Data = Orvo::Rewards::RewardsInfo{ChestDefinition()->RewardGenerator(), nullptr, health};
}

void StarChestDisplay::SetVisualState(StarChestState state) {
    if (_state) _state->ApplyState(state);
}

void StarChestDisplay::OnClicked() {
    if (!Wrapper()) return;
    // Works on a copy, because the claim can notify other code, and Clear would empty the member
    // in the meantime.
    Engine::Action<> onClaimed = _onRewardClaimed;
    bool isClaimed = Wrapper()->TryClaimStarReward(_index);
    if (isClaimed) onClaimed();
    // Runs after a failed claim too, so that the chest shows what the wrapper says now.
    // RefreshState checks the wrapper again by itself.
    RefreshState();
}

bool StarChestDisplay::IsChestArrivalUnseen() const {
    if (!Wrapper()) Debug::LogError("Called IsChestArrivalUnseen before initialization");
    return Wrapper() && Wrapper()->IsStarRewardUnseen(_index);
}

Engine::Task<> StarChestDisplay::PlayChestArrivalAnimation(std::stop_token cancellation) {
    if (!_arrivalTween || !Wrapper()) co_return;
    SetVisualState(StarChestState::Ready);
    // Marked as seen before the wait, so a refresh during the animation, or after it was
    // cancelled, shows the chest as ready and not as locked again.
    Wrapper()->SetStarRewardSeen(_index);
    co_await _arrivalTween->PlayAsync(cancellation);
}

bool StarChestDisplay::CanBeClaimedAt(const Engine::Vector2& screenPoint) const {
    // The claimable check comes first, so the position is only tested for chests that can be
    // claimed. The point is in screen coordinates, which is why the camera of the canvas is
    // needed.
    return Wrapper() && Wrapper()->IsStarRewardClaimable(_index) &&
           Engine::RectTransform::Of(GetObject()).ContainsScreenPoint(screenPoint, Engine::Canvas::CameraOf(GetObject()));
}

void StarChestDisplay::Describe(Engine::TypeBuilder<StarChestDisplay>& type) {
    using Self = StarChestDisplay;
    type.Fields<&Self::_chestVisual, &Self::_button, &Self::_arrivalTween, &Self::_contentButton>();
    type.Field<&Self::_state>().Shows<StarChestState>();
}

void StageEnemiesDisplay::DisplayEnemies(const std::vector<Level::EnemyDefinition*>& enemies, Level::BiomeDefinition* biome) {
    // Runs before the slots are filled, and also for an empty list, where it gets 0 and the loop
    // does nothing.
    _enemies.UpdateActiveStates(static_cast<int>(enemies.size()));
    for (int i = 0; i < std::ssize(enemies); ++i) _enemies[i].DisplayEnemy(Level::EnemyDetailContext::InBiome(enemies[i], biome));
}

void StageEnemiesDisplay::Describe(Engine::TypeBuilder<StageEnemiesDisplay>& type) { type.Field<&StageEnemiesDisplay::_enemies>(); }

// Rounds down, so that the text never shows the percentage of a star that wasn't reached. The small addition makes up for inexact fractions, such
// as 0.29f, which is less than 29%.
static std::string BestHealthText(const StageModeWrapper& wrapper) {
    int percent = static_cast<int>(wrapper.BestHealth() * 100 + 0.001f);
    // Shows at least 1%, so that a completed stage never seems to have been finished without
    // health. A best health of 0.004 gives 0.401, is cut to 0 and is raised to 1.
    return Orvo::Utils::FormatHelper::FormatPercent(std::max(percent, 1));
}

void StageDisplay::OnCreate() {
    if (_claimAllStarChestsButton) _claimAllStarChestsButton->Clicked.AddListener({this, &StageDisplay::OnClaimAllClicked});
    if (_openStageInfoWindowButton) _openStageInfoWindowButton->Clicked.AddListener({this, &StageDisplay::OnInfoClicked});
    AGame::GlobalEventAggregator().Register<EventStarChestClaimed>({this, &StageDisplay::OnChestClaimed});
}

void StageDisplay::SetStage(std::shared_ptr<StageInstance> stage, StageDiffMode mode) {
    // A null stage only clears the reference and turns off the claim button. The texts and visuals
    // of the previous stage stay.
    if (!stage) return ClearClaimAllState();
    // The Show methods below read _stage and _mode and not the parameters, so both have to be set
    // before them.
    _stage = std::move(stage);
    _mode = mode;
    StageModeWrapper& wrapper = _stage->GetModeInstance(mode);
    const AStageDefinition* definition = wrapper.Definition();

    if (definition) _visual.ApplyPresets(definition->Visual());
    if (_modeMultiState) _modeMultiState->ApplyState(mode);
    SetText(_numberText, std::to_string(_stage->StageNumber()));
    if (auto* world = AGame::Service<WorldManager>()) {
        SetToggle(_isStageDiffModeUnlockedToggle, world->IsStageDiffModeUnlocked(mode, _stage->StageIndex()));
    }
    // Completing the stage two places later unlocks Hard mode of this one.
    if (_stageRequiredToHardModeText) _stageRequiredToHardModeText->SetParameterValue("STAGE", _stage->StageNumber() + 2);
    if (_currentStageNumberText) _currentStageNumberText->SetParameterValue("STAGE", _stage->StageNumber());

    ShowStars(wrapper);
    Orvo::TimeSpan survived = wrapper.LongestSurvivedTime();
    float seconds = std::chrono::duration<float>(survived).count();
    // A time of zero or less means that there is nothing to show yet, so a dash appears. Without a
    // formatter asset the time is shown in a digital format.
    SetText(_longestSurvivedTimeDisplay, seconds <= 0     ? "-"
                                         : _timeFormatter ? _timeFormatter->Format(survived)
                                                          : Orvo::Utils::DateTimeHelper::FormatTimeIntervalDigital(seconds));
    // The dash depends on completion and not on the value, because BestHealthText would turn a
    // health of 0 into 1%.
    SetText(_bestHealthDisplay, wrapper.IsCompleted() ? BestHealthText(wrapper) : "-");
    SetToggle(_hasLongestTimeToggle, seconds > 0);
    SetToggle(_hasBestHealthToggle, wrapper.IsCompleted());
    ShowVictoryReward(wrapper);
    if (definition) ShowEnemies(*definition);
    ShowEnemyBonuses();
    ShowNeededTowerLevel();
    RefreshClaimAllButtonState();
}

void StageDisplay::ShowStars(StageModeWrapper& wrapper) {
    int count = wrapper.GetTotalStarCount();
    for (int i = 0; i < std::ssize(_starChestDisplays); ++i) {
        StarChestDisplay* chest = _starChestDisplays[i].Get();
        if (!chest) continue;
        // Displays are reused from stage to stage. Clearing all of them first makes sure that
        // those beyond the star count don't keep the old stage. With three displays and two stars,
        // the third is cleared and hidden.
        chest->Clear();
        chest->GetObject().SetActive(i < count);
        if (i >= count) continue;
        chest->Initialize(_stage, _mode, i);
        // Must follow Clear, which removes the callback. A claim in this chest can change whether
        // the claim button is available.
        chest->SetOnRewardClaimed({this, &StageDisplay::RefreshClaimAllButtonState});
    }
    for (int i = 0; i < std::ssize(_starToggles); ++i) {
        if (!_starToggles[i]) continue;
        _starToggles[i]->GetObject().SetActive(i < count);
        _starToggles[i]->SetState(wrapper.IsStarRewardUnlocked(i));
    }
    // The stars are ordered by rising health, so the stage counts as cleared only with its last
    // star. With three stars this asks for index 2.
    SetToggle(_toggleStageCleared, wrapper.IsStarRewardUnlocked(count - 1));
}

void StageDisplay::ShowVictoryReward(const StageModeWrapper& wrapper) {
    if (!_victoryRewardDisplay) return;
    constexpr float UsualTime = 300;
    // Emptied before the generator is looked up, so a stage without one, such as a test stage,
    // doesn't show the reward of the previous stage.
    _victoryRewardDisplay->CleanDisplay();
    const auto* generator = wrapper.Definition() ? wrapper.Definition()->GetRunRewardGenerator(_mode) : nullptr;
    // No run has taken place here. The preview uses an invented victory at this stage index, since
    // the generator needs a context to work out its reward.
    Level::RunRewardContext victory(_stage->StageIndex(), Level::RunResultType::Win, 1, UsualTime);
    if (generator) _victoryRewardDisplay->DisplayRewardGenerator(*generator, &victory);
}

void StageDisplay::ShowEnemies(const AStageDefinition& definition) {
    int mission = _stage->StageIndex();
    if (_stageEnemiesDisplay) _stageEnemiesDisplay->DisplayEnemies(definition.GetAllUsedEnemyDefinitions(mission), definition.Biome());
    if (!_hasWeaknessToggle) return;
    std::optional<Level::AccumulatedAffinity> weakness;
    // Earlier stages don't look for a weakness at all. The optional then stays empty, which turns
    // the toggle off below.
    if (mission >= AStageDefinition::MinStageIndexForWeaknessHint) weakness = definition.GetMostSignificantWeakness(mission);
    _hasWeaknessToggle->SetState(weakness.has_value());
    if (weakness && weakness->DamageType) _weaknessVisual.ApplyPresets(&weakness->DamageType->Visual());
}

void StageDisplay::ShowEnemyBonuses() {
    if (!_enemyAttackModifierText && !_enemyHealthModifierText) return;
    // Both texts start at zero and are overwritten by matching modifiers. Otherwise a stage
    // without scaling or without such a modifier would keep the values of the previous stage.
    SetText(_enemyAttackModifierText, "+" + Orvo::Utils::FormatHelper::FormatPercent(0));
    SetText(_enemyHealthModifierText, "+" + Orvo::Utils::FormatHelper::FormatPercent(0));
    auto* levels = AGame::Service<Level::LevelManager>();
    auto* scaling = levels ? levels->GetDifficultyScalingPresetForMode(_mode) : nullptr;
    if (!scaling) return;
    auto* definition = _stage->GetDefinition(_mode);
    auto* flow = definition ? definition->Flow() : nullptr;
    for (const auto& modifier : scaling->GetModifiersForStageIndex(_stage->StageIndex(), flow)->GetCurrentModifiers()) {
        auto* number = Engine::As<Orvo::Modifiers::INumericModifier>(modifier.get());
        // Numeric modifiers use the formatter if one is set; all others supply their own text.
        std::string value = number && _modifierFormatter ? number->GetStringValue(*_modifierFormatter) : modifier->GetStringValue();
        // The type of the variable's owner decides which text the modifier belongs to. Modifiers
        // for other owners aren't shown. If several match, the last one stays.
        if (modifier->VariableOwnerType() == typeid(Level::IDamageVariableOwner)) SetText(_enemyAttackModifierText, value);
        if (modifier->VariableOwnerType() == typeid(Level::IMaxHealthVariableOwner)) SetText(_enemyHealthModifierText, value);
    }
}

void StageDisplay::ShowNeededTowerLevel() {
    auto* levels = AGame::Service<Level::LevelManager>();
    auto* difficulty = levels ? levels->GetDifficultyScalingPresetForMode(_mode) : nullptr;
    // The text is emptied if there is no difficulty preset, so that it doesn't keep an old level.
    SetText(_neededTowerLevelText, difficulty ? std::to_string(difficulty->NeededTowerLevel(_stage->StageIndex())) : "");
}

// Returns all stages with claimable chests.
static std::vector<StageModeWrapper*> FindStagesWithChests() {
    std::vector<StageModeWrapper*> modesWithChests;
    auto* world = AGame::Service<WorldManager>();
    for (const auto& stage : world ? world->UnlockedStageInstances() : std::vector<std::shared_ptr<StageInstance>>()) {
        for (StageDiffMode mode : Engine::EnumValues<StageDiffMode>()) {
            StageModeWrapper& stageMode = stage->GetModeInstance(mode);
            // Each mode is added separately, so a stage with chests in both Normal and Hard
            // appears twice. The pointers don't own anything: the stage instances must outlive the
            // list, so use it at once and don't store it.
            if (stageMode.ClaimableRewardsCount() > 0) modesWithChests.push_back(&stageMode);
        }
    }
    return modesWithChests;
}

// Offers to claim the chests of all stages if this stage has any, and if there are at least two, because a single one is claimed with a tap.
void StageDisplay::RefreshClaimAllButtonState() {
    // No chests are counted while the display is limited to showing chests, which keeps the claim
    // button off during that time.
    int chests = _stage && !_onlyShowsChests ? _stage->GetModeInstance(_mode).ClaimableRewardsCount() : 0;
    // All stages are searched only if this one has exactly one chest. Its own entry is in the
    // result, so a size of 2 means that another stage, or the other mode of this stage, has chests
    // too.
    bool isAvailable = chests >= 2 || (chests == 1 && FindStagesWithChests().size() >= 2);
    // Sent on each refresh, even if the number of chests is the same as before. Listeners must be
    // able to handle repeated signals.
    ClaimableRewardsChanged.Dispatch();
    SetToggle(_claimAllAvailableToggle, isAvailable);
    if (!_claimAllStarChestsButton) return;
    _claimAllStarChestsButton->SetInteractable(isAvailable);
    // Without a toggle to show the state, the button itself is hidden when it can't be used.
    if (!_claimAllAvailableToggle) _claimAllStarChestsButton->GetObject().SetActive(isAvailable);
}

// Refreshes the display after a chest was claimed, even in another display, because several displays can show the same stage.
void StageDisplay::OnChestClaimed(const EventStarChestClaimed& event) {
    if (!_stage) return;
    // Compares the stage number and not the mode. This is enough, because RefreshState reads the
    // state of its own mode again.
    bool isOwn = event.StageNumber == _stage->StageNumber();
    for (const auto& chest : _starChestDisplays) {
        if (chest && isOwn) chest->RefreshState();
    }
    // Also needed for claims in other stages: if this stage has one chest left, the button depends
    // on whether there are chests elsewhere.
    RefreshClaimAllButtonState();
}

void StageDisplay::ClearClaimAllState() {
    _stage = nullptr;
    // Must come after the stage is removed, because the count is then 0 and the button is turned
    // off.
    RefreshClaimAllButtonState();
}

void StageDisplay::OnClaimAllClicked() {
    if (!_stage) return;
    // After a successful claim the whole display is rebuilt from the same stage, since several
    // chests may have changed. If nothing was claimed, only the button is updated.
    if (StageModeWrapper::TryClaimChestsOf(FindStagesWithChests())) SetStage(_stage, _mode);
    else RefreshClaimAllButtonState();
}

void StageDisplay::OnInfoClicked() {
    if (!_stageInfoWindow) return Debug::LogError("StageInfoWindow definition not assigned");
    if (!_stage || (_openedInfo && _openedInfo->IsLoading())) return;  // ignores a second tap
    _openedInfo = _stageInfoWindow->OpenWindow(StageInfoWindowContext{_stage});
}

Engine::Task<> StageDisplay::TryPlayChestArrivalAnimations(std::stop_token cancellation) {
    // Remembers the stage, because SetStage can be called while the animations below are waiting.
    std::shared_ptr<StageInstance> stage = _stage;
    std::vector<Engine::Ref<StarChestDisplay>> arriving;
    for (const auto& chest : _starChestDisplays) {
        // The chests are collected before any animation starts, since playing one marks its chest
        // as seen. Hidden displays are left out.
        if (stage && chest && chest->GetObject().IsActive() && chest->IsChestArrivalUnseen()) arriving.push_back(chest);
    }
    // All arriving chests look locked at first, so that each one opens only when its turn comes.
    for (const auto& chest : arriving) chest->SetVisualState(StarChestState::Locked);
    for (const auto& chest : arriving) {
        // Checked again before each animation: after a wait, the chest may be gone or the display
        // may show another stage. The remaining chests are then skipped, but the button is still
        // refreshed at the end.
        if (!chest || _stage != stage) continue;
        co_await chest->PlayChestArrivalAnimation(cancellation);
        // Follows each chest, including the last one. It counts unscaled time, so a changed game
        // speed doesn't affect the pause.
        co_await Engine::UnscaledSeconds(_delayAfterChestArrivals);
    }
    RefreshClaimAllButtonState();
}

void StageDisplay::MarkAllUnseenRewardsAsSeen() {
    // Comes before the refresh, because RefreshState shows unseen chests as locked. Afterwards the
    // unlocked ones appear as ready without an animation.
    if (_stage) _stage->GetModeInstance(_mode).SetAllStarRewardsSeen();
    for (const auto& chest : _starChestDisplays) {
        if (chest) chest->RefreshState();
    }
    RefreshClaimAllButtonState();
}

int StageDisplay::ClaimableChestAt(const Engine::Vector2& screenPoint) const {
    auto chest = std::ranges::find_if(_starChestDisplays, [&](const auto& display) { return display && display->CanBeClaimedAt(screenPoint); });
    // Returns the position in _starChestDisplays, which is also the index of the star, or -1 if no
    // chest fits. If displays overlap, the first one wins.
    return chest == _starChestDisplays.end() ? -1 : static_cast<int>(chest - _starChestDisplays.begin());
}

void StageDisplay::Describe(Engine::TypeBuilder<StageDisplay>& type) {
    using Self = StageDisplay;
    type.Fields<&Self::_visual, &Self::_numberText, &Self::_isStageDiffModeUnlockedToggle>();
    type.Field<&Self::_modeMultiState>().Shows<StageDiffMode>();
    // The placeholder name must match the one that SetStage passes to SetParameterValue. This also
    // holds for the next field.
    type.Field<&Self::_currentStageNumberText>().Placeholders({"STAGE"});
    type.Field<&Self::_stageRequiredToHardModeText>().Placeholders({"STAGE"});
    type.Field<&Self::_starChestDisplays>().FormerName("stageChestDisplays");
    type.Field<&Self::_starToggles>();
    type.Field<&Self::_toggleStageCleared>().FormerName("toggleWorldCleared");
    type.Field<&Self::_longestSurvivedTimeDisplay>().FormerName("bestTimeDisplay");
    type.Fields<&Self::_timeFormatter, &Self::_bestHealthDisplay, &Self::_victoryRewardDisplay, &Self::_openStageInfoWindowButton,
                &Self::_stageInfoWindow, &Self::_claimAllStarChestsButton, &Self::_claimAllAvailableToggle, &Self::_enemyAttackModifierText,
                &Self::_enemyHealthModifierText, &Self::_neededTowerLevelText, &Self::_modifierFormatter, &Self::_stageEnemiesDisplay,
                &Self::_weaknessVisual, &Self::_hasWeaknessToggle, &Self::_hasLongestTimeToggle, &Self::_hasBestHealthToggle>();
    type.Field<&Self::_delayAfterChestArrivals>().AtLeast(0);
}

// Shows a stage that depends on the player's progress.
class AProgressStageDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AProgressStageDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&AProgressStageDisplay::_stageDisplay>().Needed();
        type.Field<&AProgressStageDisplay::_mode>();
    }

protected:
    void OnShow() override {
        auto* world = AGame::Service<WorldManager>();
        // Without a WorldManager, Refresh is neither called nor connected. The Refresh methods of
        // the subclasses rely on this and use the service without a null check.
        if (!world) return;
        ListenWhileShown(world->WorldProgressChangedSignal, {this, &AProgressStageDisplay::Refresh});
        // The signal only reports later changes, so the current progress has to be shown once
        // right away.
        Refresh();
    }
    virtual void Refresh() = 0;
    void Show(int stageIndex) {
        auto stage = AGame::Service<WorldManager>()->GetStageInstance(stageIndex);
        // If there is no stage for the index, the StageDisplay isn't touched and keeps what it
        // showed before.
        if (stage && _stageDisplay) _stageDisplay->SetStage(stage, StageDiffMode::Normal);
    }

    StageDiffMode _mode = StageDiffMode::Normal;

private:
    Engine::Ref<StageDisplay> _stageDisplay;
};

class HighestCompletedStageDisplayController : public AProgressStageDisplay {
public:
    static void Describe(Engine::TypeBuilder<HighestCompletedStageDisplayController>& type) {
        type.Base<AProgressStageDisplay>();
        type.Field<&HighestCompletedStageDisplayController::_noStagesCompletedToggle>();
    }

protected:
    void Refresh() override {
        int index = AGame::Service<WorldManager>()->GetHighestCompletedStageIndex(_mode);
        // A negative index means that no stage has been completed in this mode. The toggle lets
        // the layout show something else in that case.
        SetToggle(_noStagesCompletedToggle, index < 0);
        Show(index);
    }

private:
    Toggle _noStagesCompletedToggle;
};

class HighestUnlockedStageDisplayController : public AProgressStageDisplay {
protected:
    void Refresh() override { Show(AGame::Service<WorldManager>()->GetHighestUnlockedStageIndex(_mode)); }
};

// This controller inherits Describe from its base class, so it is listed here, unlike the one
// above, which declares its own.
static const Engine::Described<HighestUnlockedStageDisplayController> described;

}  // namespace Entities::WorldProgress
