#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/level/fight/units/GameplayEvents.h"

namespace Entities::Level {

class EnemyClassDefinition;
class EnemyController;
class GameplayEventsHandler;
class LevelScene;

// Tracks how the hero reacts to the level: the current activity, the danger, the mood and short reactions. Displays and vibrations listen to it. It
// shows nothing itself.
class GameplayEventsManager : public Orvo::Core::AServiceManager<GameplayEventsManager> {
public:
    enum class StatePresets { Upgrade = 0, Heal = 1, Maintenance = 2, Talking = 3, Victory = 4, Defeat = 5, BigKill = 6, Hit = 7, None = 8 };
    enum class IdleStatePresets { Idle = 0, Danger = 1, BigDanger = 2 };
    enum class AvatarMoodPresets { Enjoying = 0, Focused = 1, Enraged = 2, Beaten = 3 };
    enum class AvatarReactions { BossSpawn = 0, BossKill = 1, EpicSkill = 2, Hit = 3, Idle = 4, Reload = 5 };

    static void Describe(Engine::TypeBuilder<GameplayEventsManager>& type);

    // Starts to track the hero of the level. Must be called when the hero is ready.
    void Initialize(LevelScene& levelSceneHandler);

    // The hero's last activity, such as talking or victory. SetState notifies listeners even if the state stays the same, because two victories in a
    // row are two events.
    StatePresets CurrentState() const { return _currentState; }
    void SetState(StatePresets state);
    IdleStatePresets CurrentIdleState() const { return _currentIdleState; }
    void SetIdleState(IdleStatePresets state);
    AvatarMoodPresets CurrentAvatarMood() const { return _currentAvatarMood; }
    void SetAvatarMood(AvatarMoodPresets mood);
    void FireAvatarReaction(AvatarReactions reaction) { OnAvatarReaction.Dispatch(reaction); }
    bool IsBoss(const EnemyDefinition* definition) const;

    Engine::Signal<IdleStatePresets> OnIdleStateChanged;
    Engine::Signal<StatePresets> OnStateChanged;
    Engine::Signal<AvatarMoodPresets> OnAvatarMoodChanged;
    Engine::Signal<AvatarReactions> OnAvatarReaction;

private:
    void UpdateIdleState();
    void UpdateAvatarMood(float healthShare);

    void OnHealthChanged(float before, float now);
    void OnEnemySpawned(EnemyController& enemy, EnemyClassDefinition* rank);
    void OnEnemyDied(const EventEnemyDied& event);
    void OnSkillChoiceOpened(const GameplayEvents::SkillChoiceOpenedEvent&) { SetState(StatePresets::Maintenance); }
    void OnSkillChoiceSelected(const GameplayEvents::SkillChoiceSelectedEvent& event);
    void OnVictory(const GameplayEvents::VictoryEvent&) { SetState(StatePresets::Victory); }
    void OnDefeat(const GameplayEvents::DefeatEvent&) { SetState(StatePresets::Defeat); }
    void OnTalking(const GameplayEvents::TalkingEvent&) { SetState(StatePresets::Talking); }
    void OnHeroReloadStarted(const GameplayEvents::HeroReloadStartedEvent&) { FireAvatarReaction(AvatarReactions::Reload); }

    std::vector<Engine::Ref<GameplayEventsHandler>> _gameplayEventsHandlers;
    // If the hero's health falls to one of these fractions of the maximum health, the danger or the mood changes.
    float _dangerHealthThreshold = 0.7f;
    float _bigDangerHealthThreshold = 0.3f;
    float _focusedHealthThreshold = 0.75f;
    float _enragedHealthThreshold = 0.5f;
    float _beatenHealthThreshold = 0.25f;
    std::vector<Engine::Ref<EnemyClassDefinition>> _bossEnemyClasses;
    int _epicSkillRarityNumber = 4;     // a new skill causes a reaction if its rarity has at least this number; 0 for no reaction
    float _hitDamageThreshold = 0.03f;  // a hit causes a reaction if it costs at least this fraction of the hero's maximum health; 0 for no reaction

    StatePresets _currentState = StatePresets::None;
    IdleStatePresets _currentIdleState = IdleStatePresets::Idle;
    AvatarMoodPresets _currentAvatarMood = AvatarMoodPresets::Enjoying;
    Engine::Ref<LevelScene> _levelSceneHandler;
    Orvo::Core::Subscriptions _subscriptions;
};

// Shows the hero's activity and danger. Designers define the look of each state in the state controls, whose states have the names of the enumerators
// in GameplayEventsManager.
class GameplayEventsHandler : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GameplayEventsHandler>& type);
    void SetIdleState(GameplayEventsManager::IdleStatePresets state);
    void SetState(GameplayEventsManager::StatePresets state);

protected:
    void OnShow() override;

private:
    void OnManagerReady(GameplayEventsManager& manager);

    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _idleStateControl;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateControl;
    std::optional<GameplayEventsManager::IdleStatePresets> _lastIdleState;
    std::optional<GameplayEventsManager::StatePresets> _lastState;
};

}  // namespace Entities::Level
