/*
 * Feeds the widgets around a battle: wave, time and stage numbers, run rewards, used-up boss bars,
 * tower totals, the bonus speedup and the feedback for the targeting switch. The displays tied to
 * a run start over when a run is linked; wave and boss counts then follow signals, while the
 * elapsed time is polled on every frame. The rewards and tower totals are read when their view is
 * shown, and the totals again whenever the grid or the modifiers change. The speedup and targeting
 * widgets subscribe in OnCreate instead. Values that are polled or signalled often are cached, so
 * that a text is written only when its number changes.
 */
#include "game/level/view/ui/HudDisplays.h"

#include "engine/math/Truncate.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/saving/variables/AVariable.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/pace/BonusSpeedup.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/level/fight/towers/configs/UtilityConfigs.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/view/ui/OptionalWidgets.h"
#include "game/level/view/ui/TowerPower.h"
#include "services/ads/buttons/VideoButton.h"

namespace Entities::Level {

using Orvo::Core::AGame;

static void ShowSeconds(const Engine::Ref<Orvo::Timer::TimeSpanDisplay>& display, float seconds, int& lastShown) {
    int wholeSeconds = Engine::Truncate<int>(seconds);
    // The exchange must stay first in the condition: it stores the new second even if there is no
    // display.
    if (wholeSeconds == std::exchange(lastShown, wholeSeconds) || !display) return;
    display->UpdateTime(std::chrono::seconds(wholeSeconds));
}

void WaveProgressDisplay::OnRunInstanceLinked(RunInstance& run) {
    _runSubscriptions.Listen(run.WaveStarted(), {this, &WaveProgressDisplay::OnWaveStarted});
    bool isRestored = run.ElapsedTime > 0;  // the run was restored after a restart
    // WaveIndex counts from 0 and the text from 1, so a run restored at index 4 shows 5. A fresh
    // run shows 0 until WaveStarted arrives for its first wave.
    SetNumber(_currentWaveText, isRestored ? run.WaveIndex() + 1 : 0);
    ALevelFlowDefinition* flow = run.LevelContext().LevelFlowDefinition();
    // Only a classic flow gives a total here. For other kinds of flow the maximum is shown as a
    // question mark.
    SetMaxWaveText(Engine::Is<ClassicLevelFlowDefinition>(flow) ? std::to_string(flow->WaveCount()) : "?");
}

void WaveProgressDisplay::OnWaveStarted(int waveIndex) {
    SetNumber(_currentWaveText, waveIndex + 1);
    // The first wave, index 0, changes the text from 0 to 1 without the animation. It plays from
    // the second wave on.
    if (waveIndex > 0 && _waveStartedAnimation) _waveStartedAnimation->Play();
}
void WaveProgressDisplay::SetMaxWaveText(std::string text) { SetText(_maxWaveText, std::move(text)); }

class TimeProgressDisplay : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<TimeProgressDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&TimeProgressDisplay::_timeSpanDisplay>();
    }

protected:
    // Forgets the second shown for the previous run. Otherwise a new run whose time falls into
    // that same second would not be written.
    void OnRunInstanceLinked(RunInstance&) override { _lastShownSeconds = -1; }
    void OnFrame() override {
        // Without a run nothing is written, so the last time stays visible.
        if (RunInstance* run = CurrentRunInstance()) ShowSeconds(_timeSpanDisplay, run->ElapsedTime, _lastShownSeconds);
    }

private:
    Engine::Ref<Orvo::Timer::TimeSpanDisplay> _timeSpanDisplay;
    int _lastShownSeconds = -1;
};

void CurrentStageNumberDisplay::OnRunInstanceLinked(RunInstance& run) { SetNumber(_stageNumberText, run.LevelContext().StageNumber()); }

// Shows the reward that the player would get if the run ended now.
class CurrentRunRewardsDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrentRunRewardsDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&CurrentRunRewardsDisplay::_rewardController, &CurrentRunRewardsDisplay::_hasRewardToggle>();
    }

protected:
    // Does not wait for the task: OnShow returns, and the rewards appear later in the frame.
    void OnShow() override { ShowRewards(); }

private:
    // Shows the rewards at the end of the frame, because their displays can't be created while the window is just being shown.
    Engine::Task<> ShowRewards() {
        co_await Engine::Next(Engine::FramePhase::LateUpdate);
        // Looks up the run after the wait and not before it, because the run can end or change in
        // between.
        RunInstance* run = CurrentLevel::Run();
        if (!run || !_rewardController) co_return;
        // Removes the entries of an earlier showing, which would otherwise appear again next to
        // the new ones.
        _rewardController->CleanDisplay();
        // The toggle and the list below use this one state, so both describe the same moment.
        RunRewardsState state = run->GetCurrentRewardState();
        SetToggle(_hasRewardToggle, Orvo::Rewards::RewardUtils::HasVisibleParts(state.GenerateReward()), true);
        for (const auto& entry : state.RewardEntries()) _rewardController->DisplayRewardGenerator(*entry.Generator, entry.Context.get());
        // Spoils come last and only in addition to other entries. If the list of entries is empty,
        // they are left out even when their value is above 0.
        if (!state.RewardEntries().empty() && run->Spoils.Value() > 0)
            _rewardController->DisplayRewardInstance(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(run->Spoils));
    }

    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardController;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasRewardToggle;
};

// Shows how many health bars of a boss are used up. Supports one boss at a time.
class BossDepletedHealthbarsViewBehaviour : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BossDepletedHealthbarsViewBehaviour>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&BossDepletedHealthbarsViewBehaviour::_bossClass, &BossDepletedHealthbarsViewBehaviour::_depletedCountText>();
    }

protected:
    void OnRunInstanceLinked(RunInstance&) override {
        // Also ends the subscriptions to a boss of the previous run, so that its signals can't
        // change the count of the new one.
        SetBoss(nullptr);
        ShowCount(0);
        EnemySpawnerController* spawner = CurrentLevel::Get<EnemySpawnerController>();
        if (spawner) _runSubscriptions.Listen(spawner->EnemySpawnedSignal(), {this, &BossDepletedHealthbarsViewBehaviour::OnEnemySpawned});
    }

private:
    void OnEnemySpawned(EnemyController& enemy, EnemyClassDefinition*) {
        // While one boss is tracked, others of the same class are ignored. Once it is gone, the
        // next one that spawns is taken. Without a boss class, nothing is tracked.
        if (_boss || !_bossClass || enemy.Definition().EnemyClass() != _bossClass.Get()) return;
        SetBoss(&enemy);
        // Computes the count at once, because the signal reports only later changes. The first
        // argument, the old health, is not used.
        OnHealthChanged(0, enemy.CurrentHealth());
    }
    // A bar that is only partly empty still counts as left, hence the rounding up. With 4 bars and
    // 600 of 1000 health, 0.6 * 4 = 2.4 bars are left, rounded up to 3, so 1 is used up. At 750
    // exactly 3 are left, which also gives 1; at 751 the result is still 0. Relies on _boss being
    // set, which holds because SetBoss ends the subscriptions whenever it clears the boss.
    void OnHealthChanged(float, float now) {
        // A negative bar count is treated as 0.
        auto bars = static_cast<float>(std::max(_boss->Definition().HealthBarCount(), 0));
        ShowCount(static_cast<int>(bars - std::ceil(SafeRatio(now, _boss->MaxHealth()) * bars)));
    }
    // Handles both death and leaving. A dead boss shows all its bars as used up, whatever the last
    // health change reported; one that leaves alive keeps the last count on the display.
    void OnBossGone() {
        if (!_boss->IsAlive()) ShowCount(_boss->Definition().HealthBarCount());
        // Must come last, because the lines above still read _boss. It also ends both
        // subscriptions, so a boss that dies and is then terminated is handled once.
        SetBoss(nullptr);
    }
    // Listens to TerminatedSignal too, because a boss that leaves without dying returns to its pool and may be reused as another enemy.
    void SetBoss(EnemyController* boss) {
        // Ends the old subscriptions before the boss is replaced, so the handlers only hear the
        // boss that _boss points to.
        _bossSubscriptions.End();
        _boss = boss;
        if (!boss) return;
        _bossSubscriptions.Listen(boss->HealthChangedSignal(), {this, &BossDepletedHealthbarsViewBehaviour::OnHealthChanged});
        _bossSubscriptions.Listen(boss->DiedSignal(), {this, &BossDepletedHealthbarsViewBehaviour::OnBossGone});
        _bossSubscriptions.Listen(boss->TerminatedSignal(), {this, &BossDepletedHealthbarsViewBehaviour::OnBossGone});
    }
    void ShowCount(int count) {
        // Health can change many times within one bar, so the text is written only when the count
        // moves.
        if (count != std::exchange(_depletedBars, count)) SetNumber(_depletedCountText, count);
    }

    Engine::Ref<EnemyClassDefinition> _bossClass;
    Engine::Ref<Engine::Text> _depletedCountText;
    Engine::Ref<EnemyController> _boss;
    Engine::Subscriptions _bossSubscriptions;
    // No count that ShowCount gets at the start of a run equals -1, so the first 0 is written.
    int _depletedBars = -1;
};

// Rounds to one decimal and puts the sign in front itself, which is why the number is formatted
// without its own. With "+" as the sign, 2.36 becomes a plus and 2.4, and -2.34 a minus and 2.3.
// The given sign is also used for 0.
static std::string PlainNumber(float value, const char* sign) {
    return (value < 0 ? "-" : sign) + Orvo::Utils::FormatHelper::FormatNumber(std::round(std::abs(value) * 10) / 10);
}

// Shows a number and its last change.
class AttributeDisplayController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AttributeDisplayController>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&AttributeDisplayController::_currentValue, &AttributeDisplayController::_valueChange,
                    &AttributeDisplayController::_numberFormatter>();
        type.Field<&AttributeDisplayController::_multiStateBehaviour>().Shows<AttributeDisplayState>();
    }
    void SetValue(float value) {
        // Returns to the normal state, so that the look of an earlier change or merge does not
        // remain.
        ShowState(AttributeDisplayState::Normal);
        SetText(_currentValue, _numberFormatter ? _numberFormatter->FormatValue(value) : PlainNumber(value, ""));
    }
    // Shows a value together with its change. A merge takes priority over the direction of the
    // change; without a merge, a change of 0 leaves the normal state.
    void SetValue(float value, float change, bool isMerge) {
        // Has to run before the states below, because it applies the normal state and would
        // overwrite them.
        SetValue(value);
        // The plus sign is added only without a formatter. With one, the look of the change is up
        // to the formatter.
        SetText(_valueChange, _numberFormatter ? _numberFormatter->FormatValue(change) : PlainNumber(change, "+"));
        if (isMerge) ShowState(AttributeDisplayState::Merge);
        else if (change != 0) ShowState(change > 0 ? AttributeDisplayState::PositiveChange : AttributeDisplayState::NegativeChange);
    }

private:
    void ShowState(AttributeDisplayState state) {
        if (_multiStateBehaviour) _multiStateBehaviour->ApplyState(state);
    }

    Engine::Ref<Engine::Text> _currentValue;
    Engine::Ref<Engine::Text> _valueChange;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _numberFormatter;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _multiStateBehaviour;
};

// Shows the total stats of all towers on the grid.
class AttributesDisplayController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AttributesDisplayController>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&AttributesDisplayController::_totalItemPower, &AttributesDisplayController::_totalHealthPerSecond,
                    &AttributesDisplayController::_totalArmorPerSecond, &AttributesDisplayController::_levelSceneHandler>();
    }

protected:
    // Updates the totals with each new tower and bonus, because they can stay visible for a whole battle.
    void OnShow() override {
        if (GridController* grid = Grid()) ListenWhileShown(grid->CellContentChanged(), {this, &AttributesDisplayController::ShowTotals});
        auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>();
        if (modifiers) ListenWhileShown(modifiers->ModifiersUpdated(), {this, &AttributesDisplayController::ShowTotals});
        // The signals report only later changes, so the first totals are computed here.
        ShowTotals();
    }

private:
    // Prefers the scene set in the field and falls back to that of the running level. Returns null
    // if there is no scene, so callers have to check.
    GridController* Grid() const {
        LevelScene* scene = _levelSceneHandler ? _levelSceneHandler.Get() : CurrentLevel::Scene();
        return scene ? scene->Get<GridController>() : nullptr;
    }
    // Adds everything up anew on each call instead of adjusting the old totals, so a removed or
    // replaced tower needs no special handling. Without a grid the old numbers stay.
    void ShowTotals() {
        GridController* grid = Grid();
        if (!grid) return;
        float power = 0, healing = 0, shield = 0;
        for (const auto& tower : grid->CurrentTowers()) {
            if (!tower || !tower->Definition()) continue;
            // Counted before the checks of the attachment, so a tower without one still adds its
            // power.
            power += static_cast<float>(TowerPower(*tower->Definition(), tower->Instance()->Tier()));
            AttachmentConfig* config = tower->Attachment() ? tower->Attachment()->BaseConfig() : nullptr;
            // A tower without an attachment config gets a cooldown of 0 and is skipped by the next
            // line, which also prevents a division by zero.
            float cooldown = config ? tower->Attachment()->CooldownSeconds() : 0;
            if (cooldown <= 0) continue;
            // Turns the gain of one use into a rate: a shield gain of 30 with a cooldown of 5
            // seconds adds 6 per second. Healing works the same way with its percentage. Other
            // kinds of attachment add nothing here.
            if (auto* shields = Engine::As<ShieldAttachmentConfig>(config)) shield += shields->ShieldGain / cooldown;
            else if (auto* heals = Engine::As<HealAttachmentConfig>(config)) healing += heals->HealPercentage / cooldown;
        }
        if (_totalItemPower) _totalItemPower->SetValue(power);
        if (_totalHealthPerSecond) _totalHealthPerSecond->SetValue(healing);
        if (_totalArmorPerSecond) _totalArmorPerSecond->SetValue(shield);
    }

    Engine::Ref<AttributeDisplayController> _totalItemPower;
    Engine::Ref<AttributeDisplayController> _totalHealthPerSecond;
    Engine::Ref<AttributeDisplayController> _totalArmorPerSecond;
    Engine::Ref<LevelScene> _levelSceneHandler;  // the scene whose towers are counted; if null, the scene of the running level
};

// Offers a faster game for a video ad, and shows the time left.
class BonusSpeedupController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BonusSpeedupController>& type) {
        type.Fields<&BonusSpeedupController::_videoButton, &BonusSpeedupController::_timeSpanDisplay,
                    &BonusSpeedupController::_isBonusSpeedupActiveToggle, &BonusSpeedupController::_isAvailableToggle>();
    }

protected:
    void OnCreate() override {
        _manager = AGame::Service<BonusSpeedupManager>();
        // Set before the check for null, so that the offer is switched off when there is no
        // manager.
        SetToggle(_isAvailableToggle, _manager && _manager->IsAvailable());
        if (!_manager) return;
        Refresh();
        _manager->SignalBonusSpeedupStateChanged().AddListener({this, &BonusSpeedupController::Refresh});
        if (_videoButton) _videoButton->SignalVideoWatched.AddListener({this, &BonusSpeedupController::OnVideoWatched});
    }
    void OnFrame() override {
        // Polls only while the speedup runs. Its start and end reach the display through Refresh.
        if (_manager && _manager->IsBonusSpeedupActive()) ShowSeconds(_timeSpanDisplay, _manager->RemainingSeconds(), _lastShownSeconds);
    }

private:
    // Uses _manager without a check, because OnCreate calls and registers it only after finding
    // one. Shares _lastShownSeconds with OnFrame, so the two don't write the same second twice.
    void Refresh() {
        SetToggle(_isBonusSpeedupActiveToggle, _manager->IsBonusSpeedupActive());
        ShowSeconds(_timeSpanDisplay, _manager->RemainingSeconds(), _lastShownSeconds);
    }
    void OnVideoWatched() {
        // Only starts the speedup. The widgets follow through the state signal of the manager.
        if (_manager) _manager->StartBonusSpeedup();
    }

    Engine::Ref<Orvo::Adverts::VideoButton> _videoButton;
    Engine::Ref<Orvo::Timer::TimeSpanDisplay> _timeSpanDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isBonusSpeedupActiveToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isAvailableToggle;
    Engine::Ref<BonusSpeedupManager> _manager;
    int _lastShownSeconds = -1;
};

// Shows the new value of a switch for a moment, such as the targeting mode or automatic play.
class TargetingModeToast : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TargetingModeToast>& type) {
        type.Fields<&TargetingModeToast::_closestTargetingVariable, &TargetingModeToast::_toggleVisible, &TargetingModeToast::_toggleMode,
                    &TargetingModeToast::_visibleDuration>();
    }

protected:
    void OnCreate() override {
        SetToggle(_toggleVisible, false, true);
        if (_closestTargetingVariable) _closestTargetingVariable->OnChangedEvent.Add({this, &TargetingModeToast::OnChanged});
    }
    // Killing the delay means that Hide will no longer run, so the toast is hidden here. Otherwise
    // it would still be visible when the component is enabled again.
    void OnDisable() override {
        if (_hideDelay) _hideDelay->Kill();
        if (_toggleVisible && _toggleVisible->State()) _toggleVisible->SetState(false, true);
    }

private:
    using Variable = Orvo::DataStructures::AVariable<bool>;
    void OnChanged(Variable& variable) {
        // The listener is added in OnCreate and stays while the component is disabled, so changes
        // still arrive then and must not open the toast.
        if (!IsActiveAndEnabled()) return;
        SetToggle(_toggleMode, variable.GetValue());
        // If the toast is already visible, a further change only switches the mode shown in it.
        if (_toggleVisible && !_toggleVisible->State()) _toggleVisible->SetState(true);
        // Each change restarts the full duration. With 1.8 seconds, changes at 0 and 1 second hide
        // the toast at 2.8, not at 1.8.
        if (_hideDelay) _hideDelay->Kill();
        // Unscaled, so that the time scale of the game does not alter how long the toast stays.
        _hideDelay = &Engine::DelayedCall(_visibleDuration, {this, &TargetingModeToast::Hide}).SetUnscaled();
    }
    void Hide() { SetToggle(_toggleVisible, false); }

    Engine::Ref<Variable> _closestTargetingVariable;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleVisible;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleMode;
    float _visibleDuration = 1.8f;
    Engine::Ref<Engine::Tween> _hideDelay;
};

// Animates the button that changes the targeting mode.
class TargetingToggleFeedback : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TargetingToggleFeedback>& type) {
        type.Fields<&TargetingToggleFeedback::_closestTargetingVariable, &TargetingToggleFeedback::_punchTarget, &TargetingToggleFeedback::_punch,
                    &TargetingToggleFeedback::_punchDuration>();
    }

protected:
    void OnCreate() override {
        // Remembers the scale at rest before any punch can alter it. StopPunch returns to this
        // value.
        if (_punchTarget) _baseScale = _punchTarget->LocalScale();
        if (_closestTargetingVariable) _closestTargetingVariable->OnChangedEvent.Add({this, &TargetingToggleFeedback::OnChanged});
    }
    void OnDisable() override { StopPunch(); }

private:
    void OnChanged() {
        // Stops the running punch first, so that quick changes don't start a new one from a scale
        // that is already enlarged. This also happens while disabled, when no new punch follows.
        StopPunch();
        if (IsActiveAndEnabled() && _punchTarget) _punchTween = &Engine::PunchScale(*_punchTarget, _punch, _punchDuration, 1, 0.5f).SetUnscaled();
    }
    void StopPunch() {
        if (_punchTween) _punchTween->Kill();
        // A killed tween leaves the scale where it was at that moment, so it is put back here.
        // This runs even without a punch, and so overwrites a scale set elsewhere after OnCreate.
        if (_punchTarget) _punchTarget->SetLocalScale(_baseScale);
    }

    Engine::Ref<Orvo::DataStructures::AVariable<bool>> _closestTargetingVariable;
    Engine::Ref<Engine::Transform> _punchTarget;
    Engine::Vector3 _punch{0.18f, 0.18f, 0};
    float _punchDuration = 0.25f;
    Engine::Vector3 _baseScale{1, 1, 1};
    Engine::Ref<Engine::Tween> _punchTween;
};

void WaveProgressDisplay::Describe(Engine::TypeBuilder<WaveProgressDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&WaveProgressDisplay::_currentWaveText, &WaveProgressDisplay::_maxWaveText, &WaveProgressDisplay::_waveStartedAnimation>();
}
void CurrentStageNumberDisplay::Describe(Engine::TypeBuilder<CurrentStageNumberDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&CurrentStageNumberDisplay::_stageNumberText>();
}

}  // namespace Entities::Level
