/*
 * Rolls the chance of a hit modifier, copies the modifier, and gives it its attributes and its
 * filters for bonuses. A modifier with a scope ID takes its values from scoped attributes, and one
 * without from the attributes applied directly.
 */
#include "game/level/fight/hit_modifiers/AHitModifier.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "game/level/fight/attributes/GlobalAttributes.h"

namespace Entities::Level {

bool AHitModifier::RollHitModifierChance() {
    if (!_useHitModifierChance || HitModifierChance() >= 1) return true;
    return Engine::Random::Value() < HitModifierChance();
}

std::shared_ptr<AHitModifier> AHitModifier::GetCopy() const {
    std::shared_ptr<AHitModifier> copy = CreateCopy();
    // The copy gets its filters from its new owner through SetOwnerModifierFilters.
    copy->_modifierFilters.clear();
    return copy;
}

void AHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    if (_useHitModifierChance) SetBase(GlobalAttributes::HitModifierChance(), attribute, value, HitModifierChance());
}

void AHitModifier::ApplyAttributeScopes(const AttributeScopes& scopes, int level) {
    // Calls ApplyAttributeCore directly, because ApplyAttribute ignores values as soon as a scope
    // ID is set.
    ForEachScopedAttribute(scopes, _attributeScopeID, level,
                           [this](const AttributeDefinition& attribute, AttributeValue value) { ApplyAttributeCore(attribute, value); });
}

void AHitModifier::SetOwnerModifierFilters(std::string_view ownerFilter) {
    // Clearing first keeps repeated calls from piling up filters.
    ClearModifierFilters();
    if (!ownerFilter.empty()) AddModifierFilter(std::string(ownerFilter));
    if (!_attributeScopeID.empty()) AddModifierFilter(_attributeScopeID);
}

bool AHitModifier::AreFiltersEqual(const AHitModifier& other) const {
    // Order doesn't count, but duplicates do: a, a, b differs from a, b, b.
    return _modifierFilters.size() == other._modifierFilters.size() && std::ranges::is_permutation(_modifierFilters, other._modifierFilters);
}

void AHitModifier::Describe(Engine::TypeBuilder<AHitModifier>& type) {
    type.Both<&AHitModifier::_useHitModifierChance>();
    type.Both("hitModifierChance", &StatOf<IHitModifierChanceVariableOwner>::Variable);
    type.Both<&AHitModifier::_attributeScopeID>();
}

}  // namespace Entities::Level
