/*
 * Plays a particle system when the player's level rises. The signal it listens to reports changes
 * of state in general, so the component remembers the last level and compares.
 */
#include "engine/Fwd.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/types/Type.h"
#include "game/level/draft/progression/PlayerLevelController.h"

namespace Entities::Level {

// Shows sparks around the hero at each new level.
class LevelUpEffect : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LevelUpEffect>& type) { type.Fields<&LevelUpEffect::_levels, &LevelUpEffect::_particles>(); }

protected:
    void OnEnable() override {
        if (!_levels) return;
        // Takes the current level before listening, so that levels gained while the effect was
        // disabled don't set off sparks later.
        _level = _levels->PlayerLevel();
        _subscriptions.Listen(_levels->StateChangedSignal(), {this, &LevelUpEffect::OnStateChanged});
    }
    void OnDisable() override { _subscriptions.End(); }

private:
    void OnStateChanged() {
        bool isHigher = _levels->PlayerLevel() > _level;
        // Stored after a fall as well, so that the next rise counts from the lower level. A jump
        // of several levels in one change plays the particles once.
        _level = _levels->PlayerLevel();
        if (isHigher && _particles) _particles->Play();
    }
    Engine::Ref<PlayerLevelController> _levels;
    Engine::Ref<Engine::ParticleSystem> _particles;
    int _level = 0;
    Engine::Subscriptions _subscriptions;
};

}  // namespace Entities::Level
