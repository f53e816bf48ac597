#include "framework/stats/effects/EffectExpiration.h"

#include <algorithm>

#include "engine/types/Type.h"

namespace Orvo::EffectSystem {

bool Contains(const EffectTriggers& triggers, const EffectTriggerDefinition& trigger) {
    return std::ranges::find(triggers, &trigger, &EffectTriggers::value_type::Get) != triggers.end();
}

bool TriggerEffectExpiration::TryExpire(const EffectTriggerDefinition& trigger) {
    return _isExpired = _isExpired || Contains(_triggers, trigger);
}

void EffectTriggerDefinition::Describe(Engine::TypeBuilder<EffectTriggerDefinition>& type) {
    type.Name("Orvo.EffectSystem.TriggerEffects.EffectTriggerDefinition").Base<SavedDefinition>();
}
static const Engine::Described<EffectTriggerDefinition> trigger;

void TurnsEffectExpiration::Describe(Engine::TypeBuilder<TurnsEffectExpiration>& type) {
    type.Name("Orvo.EffectSystem.EffectExpiration.TurnsEffectExpiration").SaveName("EffExpirTurn");
    type.Both("RT", &TurnsEffectExpiration::RemainingTurns);
}
static const Engine::Described<TurnsEffectExpiration> turns;

void UseCountEffectExpiration::Describe(Engine::TypeBuilder<UseCountEffectExpiration>& type) {
    type.Name("Orvo.EffectSystem.EffectExpiration.UseCountEffectExpiration").SaveName("EffExpirUse");
    type.Both("RT", &UseCountEffectExpiration::RemainingUses);
}
static const Engine::Described<UseCountEffectExpiration> uses;

void TriggerEffectExpiration::Describe(Engine::TypeBuilder<TriggerEffectExpiration>& type) {
    type.Name("Orvo.EffectSystem.EffectExpiration.TriggerEffectExpiration").SaveName("_TrgrEE");
    type.Both<&TriggerEffectExpiration::_isExpired>();
    type.Both("trigger", &TriggerEffectExpiration::_triggers);
}
static const Engine::Described<TriggerEffectExpiration> triggered;

}  // namespace Orvo::EffectSystem
