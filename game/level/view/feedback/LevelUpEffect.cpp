#include "game/level/view/feedback/LevelUpEffect.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"
#include "game/level/draft/progression/PlayerLevelController.h"

namespace Entities::Level {

void LevelUpEffect::OnEnable() {
    if (!_levels) return;
    _level = _levels->PlayerLevel();
    _heard.Hear(_levels->StateChangedSignal(), {this, &LevelUpEffect::OnStateChanged});
}

void LevelUpEffect::OnStateChanged() {
    bool isHigher = _levels->PlayerLevel() > _level;
    _level = _levels->PlayerLevel();
    if (isHigher && _particles) _particles->Play();
}

void LevelUpEffect::Describe(Engine::TypeBuilder<LevelUpEffect>& type) {
    type.Fields<&LevelUpEffect::_levels, &LevelUpEffect::_particles>();
}
static const Engine::Described<LevelUpEffect> described;

}  // namespace Entities::Level
