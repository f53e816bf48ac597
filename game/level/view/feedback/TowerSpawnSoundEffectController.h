#pragma once

#include "framework/core/sound/SoundEffectDefinition.h"

namespace Entities::Level {

struct TowerPlacedEvent;

// Lets a new tower be heard as it comes down, and one that has grown, once the game goes on.
class TowerSpawnSoundEffectController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerSpawnSoundEffectController>& type);

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnTowerPlaced(const TowerPlacedEvent& event);
    Engine::Task<> PlayWhenTimeGoesOn(Engine::Ref<Orvo::Audio::SoundEffectDefinition> sound);

    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _spawnSoundEffect;  // for towers without one of their own
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _growthSoundEffect;
};

}  // namespace Entities::Level
