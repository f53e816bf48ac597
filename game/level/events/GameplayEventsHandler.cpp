/*
 * Connects two views to GameplayEventsManager while they are shown. GameplayEventsHandler passes
 * the manager's idle state and state on to multi-state controls, and
 * GameplayEventsVibrationHandler turns changes of the idle state into vibrations. In both, OnShow
 * asks for the manager, OnManagerReady subscribes once it is there, and OnHide undoes both steps.
 * Both remember the last state, so a repeated one has no effect.
 */
#include "game/level/events/GameplayEventsHandler.h"

#include "engine/types/Type.h"
#include "game/startup/Vibrator.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void GameplayEventsHandler::OnShow() {
    AViewBehaviour::OnShow();
    AGame::OnServiceWeak<GameplayEventsManager>({this, &GameplayEventsHandler::OnManagerReady});
}

void GameplayEventsHandler::OnManagerReady(GameplayEventsManager& manager) {
    manager.OnIdleStateChanged.AddListener({this, &GameplayEventsHandler::SetIdleState});
    manager.OnStateChanged.AddListener({this, &GameplayEventsHandler::SetState});
    // Listeners hear of later changes only, so the present states are applied by hand.
    SetIdleState(manager.CurrentIdleState());
    SetState(manager.CurrentState());
}

void GameplayEventsHandler::OnHide() {
    AViewBehaviour::OnHide();
    // Without this, a manager that becomes ready after hiding would still subscribe this view.
    AGame::CancelOnServiceWeak<GameplayEventsManager>({this, &GameplayEventsHandler::OnManagerReady});
    auto* manager = AGame::Service<GameplayEventsManager>();
    if (!manager) return;
    manager->OnIdleStateChanged.RemoveListener({this, &GameplayEventsHandler::SetIdleState});
    manager->OnStateChanged.RemoveListener({this, &GameplayEventsHandler::SetState});
}

void GameplayEventsHandler::SetIdleState(GameplayEventsManager::IdleStatePresets state) {
    // The last state is empty at first, so the first one counts as a change. It is stored even
    // without a control, and hiding doesn't clear it.
    if (std::exchange(_lastIdleState, state) != state && _idleStateControl) _idleStateControl->ApplyState(state);
}

void GameplayEventsHandler::SetState(GameplayEventsManager::StatePresets state) {
    if (std::exchange(_lastState, state) != state && _stateControl) _stateControl->ApplyState(state);
}

void GameplayEventsVibrationHandler::OnShow() {
    AViewBehaviour::OnShow();
    AGame::OnServiceWeak<GameplayEventsManager>({this, &GameplayEventsVibrationHandler::OnManagerReady});
}

void GameplayEventsVibrationHandler::OnManagerReady(GameplayEventsManager& manager) {
    manager.OnIdleStateChanged.AddListener({this, &GameplayEventsVibrationHandler::OnIdleStateChanged});
    // Stored without a vibration: a view shown during Danger stays still until the state changes.
    _lastIdleState = manager.CurrentIdleState();
}

void GameplayEventsVibrationHandler::OnHide() {
    AViewBehaviour::OnHide();
    AGame::CancelOnServiceWeak<GameplayEventsManager>({this, &GameplayEventsVibrationHandler::OnManagerReady});
    if (auto* manager = AGame::Service<GameplayEventsManager>()) {
        manager->OnIdleStateChanged.RemoveListener({this, &GameplayEventsVibrationHandler::OnIdleStateChanged});
    }
}

void GameplayEventsVibrationHandler::OnIdleStateChanged(GameplayEventsManager::IdleStatePresets state) {
    if (std::exchange(_lastIdleState, state) == state) return;
    // Depends on the new state alone. Other states are only remembered, so a return to Danger
    // vibrates again.
    if (state == GameplayEventsManager::IdleStatePresets::BigDanger) Global::Vibrator::VibrateNope();
    else if (state == GameplayEventsManager::IdleStatePresets::Danger) Global::Vibrator::VibratePeek();
}

void GameplayEventsHandler::Describe(Engine::TypeBuilder<GameplayEventsHandler>& type) {
    type.Base<AViewBehaviour>();
    type.Field("idleStateControl", &GameplayEventsHandler::_idleStateControl);
    type.Field("stateControl", &GameplayEventsHandler::_stateControl);
}
void GameplayEventsVibrationHandler::Describe(Engine::TypeBuilder<GameplayEventsVibrationHandler>& type) { type.Base<AViewBehaviour>(); }
static const Engine::Described<GameplayEventsHandler> handler;
static const Engine::Described<GameplayEventsVibrationHandler> vibrations;

}  // namespace Entities::Level
