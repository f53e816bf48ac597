/*
 * Declares a component that plays particles when the player's level is higher than the one it last
 * saw.
 */
#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/types/TypeFwd.h"

namespace Engine {
class ParticleSystem;
}

namespace Entities::Level {

class PlayerLevelController;

// Shows sparks around the hero at each new level.
class LevelUpEffect : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LevelUpEffect>& type);

protected:
    void OnEnable() override;
    // Counterpart of OnEnable: without it, a disabled effect would still react.
    void OnDisable() override { _heard.End(); }

private:
    void OnStateChanged();
    Engine::Ref<PlayerLevelController> _levels;
    Engine::Ref<Engine::ParticleSystem> _particles;
    // The level last seen, against which OnStateChanged compares.
    int _level = 0;
    Engine::Subscriptions _heard;
};

}  // namespace Entities::Level
