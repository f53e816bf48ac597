/*
 * Declares a view that listens to the hero's danger level while shown and keeps the last level
 * seen, to tell a change from a repeat.
 */
#pragma once

#include "game/level/view/events/GameplayEventsManager.h"

namespace Entities::Level {

// Vibrates when the danger grows.
class GameplayEventsVibrationHandler : public Orvo::View::AViewBehaviour {
protected:
    void OnShow() override;
    void OnHide() override;

private:
    void OnManagerReady(GameplayEventsManager& manager);
    void OnIdleStateChanged(GameplayEventsManager::IdleStatePresets state);

    std::optional<GameplayEventsManager::IdleStatePresets> _lastIdleState;
};

}  // namespace Entities::Level
