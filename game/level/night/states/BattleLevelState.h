#pragma once

#include "framework/core/sound/MusicChange.h"
#include "framework/ui/Fwd.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/SkillChoice.h"

namespace Entities::Level {

enum class WaveResultType;
class AutoPlayManager;
class EnemyClassDefinition;
class EnemyController;
class ReviveConfig;
class SkillChoiceFlyingEntitiesController;

// The battle. Waves start at fixed times, even if enemies are left. It ends when the last enemy or the hero is dead.
class BattleLevelState : public ALevelState {
public:
    static void Describe(Engine::TypeBuilder<BattleLevelState>& type);
    LevelStateType StateType() const override { return LevelStateType::Battle; }
    void OnEnter() override;

    // Stops everything on the field. Until the battle continues, only the deaths of enemies are processed. Calls are counted: each call with true
    // needs one with false.
    void SetSuspended(bool suspend);
    bool IsSuspended() const override { return _suspensions > 0; }
    bool HasMoreToFight() const override;

private:
    using SharedRun = std::shared_ptr<RunInstance>;

    void OnExit() override;
    Engine::Task<> Fight(SharedRun run, std::stop_token token);
    bool TryDecide(WaveResultType outcome);
    Engine::Task<> WinLevel(SharedRun run, std::stop_token token);
    Engine::Task<> LoseLevel(SharedRun run, bool playAnimation, std::stop_token token);
    Engine::Task<bool> OfferRevive(SharedRun run);
    bool CanRevive(const RunInstance& run) const;
    Engine::Task<> CountTime(SharedRun run, std::stop_token token);
    Engine::Task<> OfferTimedSkills(SharedRun run, LevelSkillChoiceEntry entry, std::stop_token token);
    Engine::Task<> ShowEliteSkillChoice(Engine::Ref<EnemyController> enemy, std::stop_token token);
    int AddSpoils(int chests);
    Engine::Task<> FindMoney(Engine::Ref<EnemyController> enemy, std::stop_token token);
    Engine::Task<> BlockSkillChoiceWhileDying(Engine::Ref<EnemyController> enemy, std::stop_token token);

    void ToggleField(bool fights);
    void ResumeFight();
    void PauseFight();
    void OnForceWin();
    void OnPlayerHealthChanged(float before, float now);
    void OnEnemySpawned(EnemyController& enemy, EnemyClassDefinition* rank);
    bool WillMoreEnemiesSpawn() const;
    bool AreLeadersLeft() const;
    bool IsNearlyWon() const;
    void OnEnemyDied(EnemyController& enemy);
    void OnEnemyTerminated(EnemyController& enemy);
    void OnTakeAllSkillChoice(const EventTakeAllSkillChoice& event);
    void SaveRun();
    void OnChestCameTooLate();
    void RefreshAutoPlayActive();

    Engine::Ref<Level::ReviveConfig> _reviveConfig;
    Engine::Ref<Orvo::View::WindowDefinition> _reviveWindow;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _winAnimation;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _loseAnimation;
    Engine::Ref<SkillChoiceFlyingEntitiesController> _skillChoiceAnimation;
    float _eliteSkillChoicePostAnimWindowDelay = 0.4f;
    float _eliteSkillChoiceTimeStopDuration = 0.3f;
    Orvo::Audio::MusicChange _battleStartMusic{"mus_fight", 0.1f, true};
    Orvo::Audio::MusicChange _battleEndMusic{"mus_menu", 1, false};

    std::stop_source _stay;   // cancels tasks at the end of the state
    std::stop_source _waves;  // cancels the spawning of enemies, at the end of the state or if a victory is forced
    int _suspensions = 0;
    Orvo::Core::Subscriptions _whileFighting;
    bool _isDecided = false;
    Engine::Ref<AutoPlayManager> _autoPlayManager;
    bool _isAutoPlayActive = false;
};

}  // namespace Entities::Level
