/*
 * Listens to the global event for placed towers and picks a sound by the source of the placement.
 * The choice is made at once, but the sound itself is played by a task that first waits until the
 * time scale is above 0. Nobody waits for that task, so the event handler returns without delay.
 */
#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/grid/GridController.h"

namespace Entities::Level {

using Orvo::Audio::SoundEffectDefinition;
using Orvo::Core::AGame;

// Plays a sound for each new or upgraded tower. If the game is paused, waits until it resumes.
class TowerSpawnSoundEffectController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerSpawnSoundEffectController>& type) {
        type.Fields<&TowerSpawnSoundEffectController::_spawnSoundEffect, &TowerSpawnSoundEffectController::_growthSoundEffect>();
    }

protected:
    void OnCreate() override { AGame::GlobalEventAggregator().Register<TowerPlacedEvent>({this, &TowerSpawnSoundEffectController::OnTowerPlaced}); }

private:
    void OnTowerPlaced(const TowerPlacedEvent& event) {
        // An upgrade is silent if no growth sound is set, and it ends at the next line. Sources
        // other than Upgrade and Default make no sound here.
        if (event.Source == TowerPlacementSource::Upgrade && _growthSoundEffect) PlayAfterPause(_growthSoundEffect);
        if (event.Source != TowerPlacementSource::Default) return;
        // The tower's own sound comes first. An event without a controller or definition falls
        // back to the common spawn sound.
        const ATowerDefinition* tower = event.TowerController ? event.TowerController->Definition() : nullptr;
        SoundEffectDefinition* sound = tower ? tower->SpawnSoundEffectOverride() : nullptr;
        if (!sound) sound = _spawnSoundEffect.Get();
        if (sound) PlayAfterPause(sound);
    }
    // Takes the reference by value, because the task can outlive the call that started it. While
    // time runs, the sound plays without a wait. Each call waits separately, so two towers placed
    // during a pause ask for two sounds when it ends.
    Engine::Task<> PlayAfterPause(Engine::Ref<SoundEffectDefinition> sound) {
        if (Engine::Time::Scale() <= 0) co_await Engine::Until([] { return Engine::Time::Scale() > 0; });
        Orvo::Audio::ISoundManager::Play(sound.Get());
    }

    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _spawnSoundEffect;  // played for towers that have no sound of their own
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _growthSoundEffect;
};

}  // namespace Entities::Level
