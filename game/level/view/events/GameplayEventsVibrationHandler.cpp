#include "game/level/view/events/GameplayEventsVibrationHandler.h"

#include "engine/types/Type.h"
#include "game/startup/Vibrator.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void GameplayEventsVibrationHandler::OnShow() {
    AViewBehaviour::OnShow();
    AGame::OnServiceWeak<GameplayEventsManager>({this, &GameplayEventsVibrationHandler::OnManagerReady});
}

void GameplayEventsVibrationHandler::OnManagerReady(GameplayEventsManager& manager) {
    HearWhileShown(manager.OnIdleStateChanged, {this, &GameplayEventsVibrationHandler::OnIdleStateChanged});
    _lastIdleState = manager.CurrentIdleState();
}

void GameplayEventsVibrationHandler::OnHide() {
    AViewBehaviour::OnHide();
    AGame::CancelOnServiceWeak<GameplayEventsManager>({this, &GameplayEventsVibrationHandler::OnManagerReady});
}

void GameplayEventsVibrationHandler::OnIdleStateChanged(GameplayEventsManager::IdleStatePresets state) {
    if (std::exchange(_lastIdleState, state) == state) return;
    if (state == GameplayEventsManager::IdleStatePresets::BigDanger) Global::Vibrator::VibrateNope();
    else if (state == GameplayEventsManager::IdleStatePresets::Danger) Global::Vibrator::VibratePeek();
}

static const Engine::Described<GameplayEventsVibrationHandler> described;

}  // namespace Entities::Level
