/*
 * Keeps the sorted registry of attack processors and lends each running hit its own copy of it.
 * Nested hits use the lists like a stack: constructing a HitProcessors takes the list at index
 * hitCount and destroying it gives the list back, so these objects must be destroyed in reverse
 * order of construction.
 */
#include "game/level/fight/hit_modifiers/Attack.h"

#include <deque>

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"

namespace Entities::Level {

static AttackProcessorList registered;  // sorted by ascending priority
// Contains a list for each running hit, because a hit may start another one. The lists are reused.
static std::deque<AttackProcessorList> hits;
static std::size_t hitCount = 0;

// Inserts behind processors of equal priority, so these are called in the order in which they were
// registered.
void AttackProcessor::Register() const { registered.insert(std::ranges::upper_bound(registered, Priority, {}, &AttackProcessor::Priority), this); }

void AttackProcessor::Unregister() const {
    std::erase(registered, this);
    // Writes null instead of erasing, because a running hit walks its list by index and erasing
    // would make it skip a processor.
    for (std::size_t i = 0; i < hitCount; ++i) std::ranges::replace(hits[i], this, nullptr);
}

// Adding to the end of a deque leaves references to its elements valid, so outer hits keep their
// lists when a nested hit needs a new one.
HitProcessors::HitProcessors() : _list(hitCount < hits.size() ? hits[hitCount] : hits.emplace_back()) {
    ++hitCount;
    _list.assign(registered.begin(), registered.end());
}
HitProcessors::~HitProcessors() { --hitCount; }

void AttackInfo::Describe(Engine::TypeBuilder<AttackInfo>& type) {
    type.Fields<&AttackInfo::BaseDamage, &AttackInfo::DamageVariability, &AttackInfo::DamageType, &AttackInfo::CollisionMask>();
    type.Saved("BD", &AttackInfo::BaseDamage);
    type.Saved("DV", &AttackInfo::DamageVariability);
    type.Saved("DT", &AttackInfo::DamageType);
    type.Saved("CM", &AttackInfo::CollisionMask);
}

// A base damage of 50 with a variability of 0.1 gives a value between 45 and 55.
float AttackInfo::GetVariableDamage() const { return BaseDamage * (1 + Engine::Random::Range(-DamageVariability, DamageVariability)); }

}  // namespace Entities::Level
