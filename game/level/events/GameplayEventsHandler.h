#pragma once

#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/level/events/GameplayEventsManager.h"

namespace Entities::Level {

// Shows what the pilot is busy with, and how much danger he is in. The looks have the names of the manager's states.
class GameplayEventsHandler : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GameplayEventsHandler>& type);
    void SetIdleState(GameplayEventsManager::IdleStatePresets state);
    void SetState(GameplayEventsManager::StatePresets state);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void OnManagerReady(GameplayEventsManager& manager);

    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _idleStateControl;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateControl;
    std::optional<GameplayEventsManager::IdleStatePresets> _lastIdleState;
    std::optional<GameplayEventsManager::StatePresets> _lastState;
};

// Lets the player feel when the danger grows.
class GameplayEventsVibrationHandler : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GameplayEventsVibrationHandler>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void OnManagerReady(GameplayEventsManager& manager);
    void OnIdleStateChanged(GameplayEventsManager::IdleStatePresets state);

    std::optional<GameplayEventsManager::IdleStatePresets> _lastIdleState;
};

}  // namespace Entities::Level
