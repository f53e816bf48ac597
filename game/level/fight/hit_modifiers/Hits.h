#pragma once

#include <optional>
#include <span>

#include "game/level/fight/hit_modifiers/Attack.h"

namespace Entities::Level {

// Deals all hits in a level, for weapons, effects, areas and rules.
namespace Hits {

// Rolls the damage, lets the processors change or cancel the hit, and takes the damage from the target. Dead and untargetable targets are
// not hit. position defaults to the target's position.
void InitiateAttack(IUnit* attacker, IDamageable& target, const AttackInfo& attack, const std::optional<Engine::Vector3>& position = {},
                    std::span<const AttackProcessor* const> additionalProcessors = {});

}  // namespace Hits

}  // namespace Entities::Level
