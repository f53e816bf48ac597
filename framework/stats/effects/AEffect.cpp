/*
 * Runs the life of an effect: it counts turns and uses, reacts to triggers, and announces its end.
 * An effect doesn't remove itself from anything; counters and triggers lead to Expire, which
 * raises OnExpiredEvent, and the containers that listen then drop it. Because that can release the
 * last reference, methods that still need the effect after an event hold one of their own.
 */
#include "framework/stats/effects/AEffect.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::EffectSystem {

// Keeps the effect alive during the event, because a container may release it.
void AEffect::Raise(Event& event) {
    // Gives null instead of throwing if no shared pointer owns the effect. The hold ends with this
    // method, so a caller can't count on the effect still existing afterwards.
    std::shared_ptr<AEffect> self = weak_from_this().lock();
    event.Dispatch(*this);
}

// The member pointer selects both the type of expiration to look for and the counter in it.
// Without such an expiration, nothing is counted.
template <class Mod>
bool AEffect::CountDown(std::int16_t Mod::* remaining) {
    Mod* mod = TryGetExpirationMod<Mod>();
    if (!mod) return false;
    // Counts before it tests: a counter of 2 drops to 1 and the effect stays, while 1 drops to 0
    // and ends it.
    --(mod->*remaining);
    if (!mod->IsExpired()) return false;
    // The effect and `mod` may be destroyed after this call, so the result is a constant and no
    // member is read again.
    Expire();
    return true;
}

bool AEffect::OnEffectApplied() { return CountDown(&UseCountEffectExpiration::RemainingUses); }
bool AEffect::OnTurnIncrement() { return CountDown(&TurnsEffectExpiration::RemainingTurns); }

void AEffect::OnTriggerActivated(const EffectTriggerDefinition& trigger, Engine::Tracked*, const std::any&) {
    auto* mod = TryGetExpirationMod<TriggerEffectExpiration>();
    if (mod && mod->TryExpire(trigger)) Expire();
}

void AEffect::Dispose() {
    // Raise holds the effect only while it runs, but the lines after it still use members.
    std::shared_ptr<AEffect> self = weak_from_this().lock();
    Raise(OnDisposeEvent);
    // Cleared after the event, so that its listeners can still read the expirations. The listeners
    // go last, or they wouldn't hear of the disposal.
    _expirationMods.clear();
    for (Event* event : {&OnExpiredEvent, &OnEffectChanged, &OnDisposeEvent}) event->RemoveAllListeners();
}

void AEffect::SetEffectOrigin(std::shared_ptr<AEffectOrigin> origin) {
    if (_effectOrigin) Debug::LogWarning("Overwriting existing effect origin", this);
    _effectOrigin = std::move(origin);
}

void AEffect::CopyValuesTo(AEffect& target) const {
    target._priority = _priority;
    if (_expirationMods.empty()) return;
    target._expirationMods.clear();
    // Expirations are duplicated because they carry counters, so the copy counts down
    // independently. The origin is shared by both effects.
    for (const auto& mod : _expirationMods) target._expirationMods.push_back(mod->GetCopy());
    target._effectOrigin = _effectOrigin;
}

void ATriggerEffect::OnTriggerActivated(const EffectTriggerDefinition& trigger, Engine::Tracked* target, const std::any& args) {
    // The base method may expire the effect and so release it. Holding it here lets a trigger that
    // ends the effect still run OnEffectTriggered one last time.
    std::shared_ptr<AEffect> self = weak_from_this().lock();
    AEffect::OnTriggerActivated(trigger, target, args);
    if (Reacts(trigger)) OnEffectTriggered(trigger, target, args);
}

void ATriggerEffect::CopyValuesTo(AEffect& target) const {
    AEffect::CopyValuesTo(target);
    // The parameter is a plain AEffect, so the cast gives null for a target that has no triggers
    // to fill.
    auto* other = Engine::As<ATriggerEffect>(&target);
    if (other && HasTriggers()) other->_triggers = _triggers;
}

void AEffect::Describe(Engine::TypeBuilder<AEffect>& type) {
    type.Both("Prt", &AEffect::_priority);
    type.Both("ExpMods", &AEffect::_expirationMods);
    type.Both("Src", &AEffect::_effectOrigin);
}

void ATriggerEffect::Describe(Engine::TypeBuilder<ATriggerEffect>& type) {
    type.Base<AEffect>();
    type.Both("Trigs", &ATriggerEffect::_triggers);
}

}  // namespace Orvo::EffectSystem
