#pragma once

#include "framework/core/sound/SoundEffectDefinition.h"

namespace Entities::Level {

struct TowerPlacedEvent;

// Plays a sound for each new or upgraded tower. If the game is paused, waits until it resumes.
class TowerSpawnSoundEffectController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerSpawnSoundEffectController>& type);

protected:
    void OnCreate() override;

private:
    void OnTowerPlaced(const TowerPlacedEvent& event);
    Engine::Task<> PlayWhenTimeGoesOn(Engine::Ref<Orvo::Audio::SoundEffectDefinition> sound);

    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _spawnSoundEffect;  // for towers without a sound of their own
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _growthSoundEffect;
};

}  // namespace Entities::Level
