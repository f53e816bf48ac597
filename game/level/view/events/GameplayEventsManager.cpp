/*
 * Turns what happens in a level into states, moods and reactions for the views that show them.
 * Initialize listens to the hero, the spawner and the game's events; health sets the idle state
 * and the avatar's mood, while bosses, hard hits and rare skills fire reactions. States go out
 * through signals and to the listed handlers. A GameplayEventsHandler takes up the current states
 * when it is shown and passes changes on to its controls.
 */
#include "game/level/view/events/GameplayEventsManager.h"

#include "engine/types/Type.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void GameplayEventsManager::Initialize(LevelScene& levelSceneHandler) {
    _levelSceneHandler = &levelSceneHandler;
    // Without this, a second call would leave the listeners of the last scene beside the new ones.
    _subscriptions.End();
    if (auto* hero = levelSceneHandler.Get<PlayerController>())
        _subscriptions.Listen(hero->HealthChangedSignal(), {this, &GameplayEventsManager::OnHealthChanged});
    if (auto* spawner = levelSceneHandler.Get<EnemySpawnerController>())
        _subscriptions.Listen(spawner->EnemySpawnedSignal(), {this, &GameplayEventsManager::OnEnemySpawned});
    // Takes the event type from the method's parameter, so that the two can't disagree.
    auto listen = [&]<class T>(void (GameplayEventsManager::*method)(const T&)) { _subscriptions.ListenToEvent<T>({this, method}); };
    listen(&GameplayEventsManager::OnSkillChoiceOpened);
    listen(&GameplayEventsManager::OnSkillChoiceSelected);
    listen(&GameplayEventsManager::OnVictory);
    listen(&GameplayEventsManager::OnDefeat);
    listen(&GameplayEventsManager::OnTalking);
    listen(&GameplayEventsManager::OnEnemyDied);
    listen(&GameplayEventsManager::OnHeroReloadStarted);
    // The health signal tells only of changes, so the first mood and idle state are read from the
    // hero here.
    UpdateIdleState();
}

void GameplayEventsManager::OnHealthChanged(float before, float now) {
    // The hero needs no test, as Initialize listens to his signal only if he exists.
    float maxHealth = _levelSceneHandler->Get<PlayerController>()->MaxHealth();
    // With a threshold of 0.1 and a maximum of 200, a loss of 20 or more counts as a hit. A deadly
    // one doesn't, and a threshold of 0 turns the reaction off.
    if (now > 0 && _hitDamageThreshold > 0 && maxHealth > 0 && before - now >= _hitDamageThreshold * maxHealth)
        FireAvatarReaction(AvatarReactions::Hit);
    UpdateIdleState();
}

bool GameplayEventsManager::IsBoss(const EnemyDefinition* definition) const {
    return definition && definition->EnemyClass() && Engine::Holds(_bossEnemyClasses, definition->EnemyClass());
}

void GameplayEventsManager::OnEnemySpawned(EnemyController& enemy, EnemyClassDefinition*) {
    if (IsBoss(&enemy.Definition())) FireAvatarReaction(AvatarReactions::BossSpawn);
}

void GameplayEventsManager::OnEnemyDied(const EventEnemyDied& event) {
    if (IsBoss(event.Definition.Get())) FireAvatarReaction(AvatarReactions::BossKill);
}

void GameplayEventsManager::OnSkillChoiceSelected(const GameplayEvents::SkillChoiceSelectedEvent& event) {
    const ASkillInstance* skill = event.SkillInstance.get();
    // A rarity number of 0 turns this reaction off. It comes in addition to the state set below,
    // not instead of it.
    if (skill && _epicSkillRarityNumber > 0 && skill->RarityNumber() >= _epicSkillRarityNumber) FireAvatarReaction(AvatarReactions::EpicSkill);
    auto* instant = skill ? Engine::As<InstantActionSkillDefinition>(skill->Definition()) : nullptr;
    auto heals = [](const auto& action) { return Engine::As<HealSkillAction>(action.get()) != nullptr; };
    // One healing action among several is enough for Heal. Everything else, a missing skill too,
    // is an Upgrade.
    SetState(instant && std::ranges::any_of(instant->Actions(), heals) ? StatePresets::Heal : StatePresets::Upgrade);
}

void GameplayEventsManager::UpdateIdleState() {
    PlayerController* hero = _levelSceneHandler ? _levelSceneHandler->Get<PlayerController>() : nullptr;
    if (!hero) return;
    float maxHealth = hero->MaxHealth();
    // Without a maximum the share is 0, as if he had no health left.
    float healthFraction = maxHealth > 0 ? hero->CurrentHealth() / maxHealth : 0;
    UpdateAvatarMood(healthFraction);
    if (healthFraction > _dangerHealthThreshold) SetIdleState(IdleStatePresets::Idle);
    else SetIdleState(healthFraction > _bigDangerHealthThreshold ? IdleStatePresets::Danger : IdleStatePresets::BigDanger);
}

void GameplayEventsManager::UpdateAvatarMood(float healthShare) {
    // The thresholds have to fall from focused to beaten, or a mood is passed over. With 0.75, 0.5
    // and 0.25, a share of 0.4 is Enraged, and exactly 0.25 is already Beaten.
    if (healthShare > _focusedHealthThreshold) SetAvatarMood(AvatarMoodPresets::Enjoying);
    else if (healthShare > _enragedHealthThreshold) SetAvatarMood(AvatarMoodPresets::Focused);
    else SetAvatarMood(healthShare > _beatenHealthThreshold ? AvatarMoodPresets::Enraged : AvatarMoodPresets::Beaten);
}

void GameplayEventsManager::SetAvatarMood(AvatarMoodPresets mood) {
    if (std::exchange(_currentAvatarMood, mood) != mood) OnAvatarMoodChanged.Dispatch(mood);
}

void GameplayEventsManager::SetIdleState(IdleStatePresets state) {
    // The new state is stored before anybody is told, so a listener that causes another update is
    // compared with it.
    if (std::exchange(_currentIdleState, state) == state) return;
    OnIdleStateChanged.Dispatch(state);
    for (const auto& handler : _gameplayEventsHandlers) {
        if (handler) handler->SetIdleState(state);
    }
}

// Unlike SetIdleState, it also sends on a state that is already set, so that listeners hear of
// each skill chosen.
void GameplayEventsManager::SetState(StatePresets state) {
    _currentState = state;
    OnStateChanged.Dispatch(state);
    for (const auto& handler : _gameplayEventsHandlers) {
        if (handler) handler->SetState(state);
    }
}

void GameplayEventsHandler::OnShow() { AGame::WhenService<GameplayEventsManager>().Then({this, &GameplayEventsHandler::OnManagerReady}); }

void GameplayEventsHandler::OnManagerReady(GameplayEventsManager& manager) {
    if (!IsVisible()) return;  // the view was hidden before the service was registered
    ListenWhileShown(manager.OnIdleStateChanged, {this, &GameplayEventsHandler::SetIdleState});
    ListenWhileShown(manager.OnStateChanged, {this, &GameplayEventsHandler::SetState});
    // The signals don't repeat what happened while the view was hidden, so the current states are
    // fetched. Those that the handler already has are dropped by its setters.
    SetIdleState(manager.CurrentIdleState());
    SetState(manager.CurrentState());
}

void GameplayEventsHandler::SetIdleState(GameplayEventsManager::IdleStatePresets state) {
    if (std::exchange(_lastIdleState, state) != state && _idleStateControl) _idleStateControl->ApplyState(state);
}

void GameplayEventsHandler::SetState(GameplayEventsManager::StatePresets state) {
    if (std::exchange(_lastState, state) != state && _stateControl) _stateControl->ApplyState(state);
}

void GameplayEventsManager::Describe(Engine::TypeBuilder<GameplayEventsManager>& type) {
    using Self = GameplayEventsManager;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_gameplayEventsHandlers, &Self::_dangerHealthThreshold, &Self::_bigDangerHealthThreshold, &Self::_focusedHealthThreshold,
                &Self::_enragedHealthThreshold, &Self::_beatenHealthThreshold>();
    type.Field<&Self::_bossEnemyClasses>().FormerName("_BigKillEnemyClasses");
    type.Fields<&Self::_epicSkillRarityNumber, &Self::_hitDamageThreshold>();
}
void GameplayEventsHandler::Describe(Engine::TypeBuilder<GameplayEventsHandler>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&GameplayEventsHandler::_idleStateControl, &GameplayEventsHandler::_stateControl>();
}

}  // namespace Entities::Level
