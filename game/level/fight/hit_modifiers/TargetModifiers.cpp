/*
 * Finds the units around a target with a range search that uses the collision mask of the attack.
 */
#include "game/level/fight/hit_modifiers/TargetModifiers.h"

#include "engine/types/Type.h"
#include "game/level/fight/targeting/CombatUtility.h"

namespace Entities::Level {

void RangeTargetModifier::GetTargets(const IDamageable& target, const AttackInfo& attack, std::vector<IDamageable*>& targets) const {
    CombatUtility::GetTargetsInRange(target.Position(), _radius, attack.CollisionMask, targets);
}

// A modifier of another type gives null in the cast and so counts as different; otherwise the
// radius alone decides.
bool RangeTargetModifier::operator==(const ATargetModifier& other) const {
    auto* same = Engine::As<const RangeTargetModifier>(&other);
    return same && same->_radius == _radius;
}

void RangeTargetModifier::Describe(Engine::TypeBuilder<RangeTargetModifier>& type) { type.Both<&RangeTargetModifier::_radius>().AtLeast(0); }

}  // namespace Entities::Level
