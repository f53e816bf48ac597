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
    static void Describe(Engine::TypeBuilder<TowerSpawnSoundEffectController>& type);

protected:
    void OnCreate() override;

private:
    void OnTowerPlaced(const TowerPlacedEvent& event);
    Engine::Task<> PlayAfterPause(Engine::Ref<Orvo::Audio::SoundEffectDefinition> sound);

    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _spawnSoundEffect;  // played for towers that have no sound of their own
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _growthSoundEffect;
};

void TowerSpawnSoundEffectController::Describe(Engine::TypeBuilder<TowerSpawnSoundEffectController>& type) {
    type.Fields<&TowerSpawnSoundEffectController::_spawnSoundEffect, &TowerSpawnSoundEffectController::_growthSoundEffect>();
}

void TowerSpawnSoundEffectController::OnCreate() {
    AGame::GlobalEventAggregator().Register<TowerPlacedEvent>({this, &TowerSpawnSoundEffectController::OnTowerPlaced});
}

void TowerSpawnSoundEffectController::OnTowerPlaced(const TowerPlacedEvent& event) {
    if (event.Source == TowerPlacementSource::Upgrade && _growthSoundEffect) PlayAfterPause(_growthSoundEffect);
    if (event.Source != TowerPlacementSource::Default) return;
    const ATowerDefinition* tower = event.TowerController ? event.TowerController->Definition() : nullptr;
    SoundEffectDefinition* sound = tower ? tower->SpawnSoundEffectOverride() : nullptr;
    if (!sound) sound = _spawnSoundEffect.Get();
    if (sound) PlayAfterPause(sound);
}

Engine::Task<> TowerSpawnSoundEffectController::PlayAfterPause(Engine::Ref<SoundEffectDefinition> sound) {
    if (Engine::Time::Scale() <= 0) co_await Engine::Until([] { return Engine::Time::Scale() > 0; });
    Orvo::Audio::ISoundManager::Play(sound.Get());
}

}  // namespace Entities::Level
