#include "game/level/fight/hit_modifiers/Attack.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/hit_modifiers/Hits.h"

namespace Entities::Level {

AttackProcessor::~AttackProcessor() { Hits::UnregisterAttackProcessor(*this); }

void AttackInfo::Describe(Engine::TypeBuilder<AttackInfo>& type) {
    type.Both<&AttackInfo::BaseDamage, &AttackInfo::DamageVariability, &AttackInfo::DamageType, &AttackInfo::CollisionMask>();
}

float AttackInfo::GetVariableDamage() const { return BaseDamage * (1 + Engine::Random::Range(-DamageVariability, DamageVariability)); }

}  // namespace Entities::Level
