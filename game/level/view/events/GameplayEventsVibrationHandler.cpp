/*
 * Turns changes of the hero's danger level into vibrations while the view is shown. Showing the
 * view waits for the gameplay events service, then subscribes to it and takes the current level as
 * the starting point.
 */
#include "engine/types/Type.h"
#include "game/common/Vibrator.h"
#include "game/level/view/events/GameplayEventsManager.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// Vibrates when the danger grows.
class GameplayEventsVibrationHandler : public Orvo::View::AViewBehaviour {
protected:
    void OnShow() override { AGame::WhenService<GameplayEventsManager>().Then({this, &GameplayEventsVibrationHandler::OnManagerReady}); }

private:
    void OnManagerReady(GameplayEventsManager& manager) {
        if (!IsVisible()) return;  // the view was hidden before the service was registered
        ListenWhileShown(manager.OnIdleStateChanged, {this, &GameplayEventsVibrationHandler::OnIdleStateChanged});
        // Taken over without a vibration, so opening the view in the middle of a danger stays
        // silent, and so does a repeat of this level afterwards.
        _lastIdleState = manager.CurrentIdleState();
    }
    void OnIdleStateChanged(GameplayEventsManager::IdleStatePresets state) {
        if (std::exchange(_lastIdleState, state) == state) return;
        if (state == GameplayEventsManager::IdleStatePresets::BigDanger) Global::Vibrator::VibrateNope();
        else if (state == GameplayEventsManager::IdleStatePresets::Danger) Global::Vibrator::VibratePeek();
    }

    std::optional<GameplayEventsManager::IdleStatePresets> _lastIdleState;
};

static const Engine::Described<GameplayEventsVibrationHandler> described;

}  // namespace Entities::Level
