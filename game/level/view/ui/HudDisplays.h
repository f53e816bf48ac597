#pragma once

#include "game/level/view/ui/LevelView.h"
#include "services/Fwd.h"

namespace Orvo::DataStructures {
template <class T>
class AVariable;
}
// Small displays of a level. Each shows one value of the run and updates it.
namespace Entities::Level {

class BonusSpeedupManager;
class EnemyClassDefinition;
class EnemyController;
class GridController;
class LevelScene;

// Shows the current wave and the number of waves.
class WaveProgressDisplay : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<WaveProgressDisplay>& type);
    void SetMaxWaveText(std::string text);

protected:
    void OnRunInstanceLinked(RunInstance& run) override;

private:
    void OnWaveStarted(int waveIndex);

    Engine::Ref<Engine::Text> _currentWaveText;
    Engine::Ref<Engine::Text> _maxWaveText;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _waveStartedAnimation;
};

class TimeProgressDisplay : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<TimeProgressDisplay>& type);

protected:
    void OnRunInstanceLinked(RunInstance&) override { _lastShownSeconds = -1; }
    void OnFrame() override;

private:
    Engine::Ref<Orvo::Timer::TimeSpanDisplay> _timeSpanDisplay;
    int _lastShownSeconds = -1;
};

class CurrentStageNumberDisplay : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrentStageNumberDisplay>& type);

protected:
    void OnRunInstanceLinked(RunInstance& run) override;

private:
    Engine::Ref<Engine::Text> _stageNumberText;
};

// Shows the reward that the player would get if the run ended now.
class CurrentRunRewardsDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrentRunRewardsDisplay>& type);

protected:
    void OnShow() override { ShowRewards(); }

private:
    // Shows the rewards at the end of the frame, because their displays can't be created while the window is just being shown.
    Engine::Task<> ShowRewards();

    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardController;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasRewardToggle;
};

// Shows how many health bars of a boss are used up. Supports one boss at a time.
class BossDepletedHealthbarsViewBehaviour : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BossDepletedHealthbarsViewBehaviour>& type);

protected:
    void OnRunInstanceLinked(RunInstance& run) override;

private:
    void OnEnemySpawned(EnemyController& enemy, EnemyClassDefinition* enemyClass);
    void OnHealthChanged(float before, float now);
    void OnBossGone();
    void SetBoss(EnemyController* boss);
    void ShowCount(int count);

    Engine::Ref<EnemyClassDefinition> _bossClass;
    Engine::Ref<Engine::Text> _depletedCountText;
    Engine::Ref<EnemyController> _boss;
    Engine::Subscriptions _bossSubscriptions;
    int _depletedBars = -1;
};

enum class AttributeDisplayState { Normal = 0, PositiveChange = 1, NegativeChange = 2, Merge = 3 };

// Shows a number and its last change.
class AttributeDisplayController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AttributeDisplayController>& type);
    void SetValue(float value);
    void SetValue(float value, float change, bool isMerge);

private:
    void ShowState(AttributeDisplayState state);

    Engine::Ref<Engine::Text> _currentValue;
    Engine::Ref<Engine::Text> _valueChange;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _numberFormatter;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _multiStateBehaviour;
};

// Shows the total stats of all towers on the grid.
class AttributesDisplayController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AttributesDisplayController>& type);

protected:
    void OnShow() override;

private:
    GridController* Grid() const;
    void ShowTotals();

    Engine::Ref<AttributeDisplayController> _totalItemPower;
    Engine::Ref<AttributeDisplayController> _totalHealthPerSecond;
    Engine::Ref<AttributeDisplayController> _totalArmorPerSecond;
    Engine::Ref<LevelScene> _levelSceneHandler;  // the scene whose towers are counted; if null, the scene of the running level
};

// Offers a faster game for a video ad, and shows the time left.
class BonusSpeedupController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BonusSpeedupController>& type);

protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    void Refresh();
    void OnVideoWatched();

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
    static void Describe(Engine::TypeBuilder<TargetingModeToast>& type);

protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    using Variable = Orvo::DataStructures::AVariable<bool>;
    void OnChanged(Variable& variable);
    void Hide();

    Engine::Ref<Variable> _closestTargetingVariable;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleVisible;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleMode;
    float _visibleDuration = 1.8f;
    Engine::Ref<Engine::Tween> _hideDelay;
};

// Animates the button that changes the targeting mode.
class TargetingToggleFeedback : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TargetingToggleFeedback>& type);

protected:
    void OnCreate() override;
    void OnDisable() override { StopPunch(); }

private:
    void OnChanged();
    void StopPunch();

    Engine::Ref<Orvo::DataStructures::AVariable<bool>> _closestTargetingVariable;
    Engine::Ref<Engine::Transform> _punchTarget;
    Engine::Vector3 _punch{0.18f, 0.18f, 0};
    float _punchDuration = 0.25f;
    Engine::Vector3 _baseScale{1, 1, 1};
    Engine::Ref<Engine::Tween> _punchTween;
};

}  // namespace Entities::Level
