/*
 * Decides whether a trigger is in a list, remembers when that has ended an effect, and describes
 * the expiration types with their save names.
 */
#include "framework/stats/effects/EffectExpiration.h"

#include <algorithm>

#include "engine/types/Type.h"

namespace Orvo::EffectSystem {

bool Contains(const EffectTriggers& triggers, const EffectTriggerDefinition& trigger) {
    // Compares addresses, not contents: two definitions with equal data are different triggers. An
    // empty list matches nothing.
    return std::ranges::find(triggers, &trigger, &EffectTriggers::value_type::Get) != triggers.end();
}

// Stores the result as well as returning it. Once true it stays true, and a later trigger that
// isn't in the list can't reset it.
bool TriggerEffectExpiration::TryExpire(const EffectTriggerDefinition& trigger) { return _isExpired = _isExpired || Contains(_triggers, trigger); }

void EffectTriggerDefinition::Describe(Engine::TypeBuilder<EffectTriggerDefinition>& type) {
    type.Name("Orvo.EffectSystem.TriggerEffects.EffectTriggerDefinition").Base<SavedDefinition>();
}

void TurnsEffectExpiration::Describe(Engine::TypeBuilder<TurnsEffectExpiration>& type) {
    type.Name("Orvo.EffectSystem.EffectExpiration.TurnsEffectExpiration").SaveName("EffExpirTurn");
    type.Both("RT", &TurnsEffectExpiration::RemainingTurns);
}

void UseCountEffectExpiration::Describe(Engine::TypeBuilder<UseCountEffectExpiration>& type) {
    type.Name("Orvo.EffectSystem.EffectExpiration.UseCountEffectExpiration").SaveName("EffExpirUse");
    // The turn counter uses the same key, "RT"; the save names of the types tell the two apart.
    type.Both("RT", &UseCountEffectExpiration::RemainingUses);
}

void TriggerEffectExpiration::Describe(Engine::TypeBuilder<TriggerEffectExpiration>& type) {
    type.Name("Orvo.EffectSystem.EffectExpiration.TriggerEffectExpiration").SaveName("_TrgrEE");
    type.Both<&TriggerEffectExpiration::_isExpired>();
    type.Both("trigger", &TriggerEffectExpiration::_triggers);
}

}  // namespace Orvo::EffectSystem
