/*
 * Calculates an attribute's value with the modifiers that are active now. WithCurrentModifiers
 * collects those that change the attribute and whose constraint Affects accepts, then lets a
 * temporary modifiable variable combine them with the base value.
 */
#include "game/level/view/ui/TowerBonuses.h"

#include "framework/core/game/AGame.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/attributes/KindConstraints.h"
#include "game/level/fight/attributes/StatModifiers.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/level/fight/towers/configs/AttachmentConfig.h"

namespace Entities::Level {

// The order matters: constraints for the player also match without a tower, and the null check
// must come before the branches that read the tower's type, category or damage type. A constraint
// of another kind matches nothing.
static bool Affects(const Orvo::Modifiers::IModifier& modifier, const ATowerDefinition* tower) {
    const auto* constraint = modifier.Constraint().get();
    if (Engine::Is<const PlayerModifierApplyConstraint>(constraint)) return true;
    if (auto* towerConstraint = Engine::As<const ITowerModifierConstraint>(constraint)) return tower && towerConstraint->TowerDefinition() == tower;
    if (!tower) return false;
    if (auto* type = Engine::As<const PlayerTowerTypeModifierConstraint>(constraint)) return type->TowerType == tower->TowerType();
    if (auto* categories = Engine::As<const TowerCategoryModifierConstraint>(constraint))
        return Engine::Holds(categories->Categories, tower->Category());
    auto* kind = Engine::As<const TowersByDamageTypeModifierConstraint>(constraint);
    // An unset damage type matches no tower, not even one whose own type is unset.
    return kind && kind->DamageType && kind->DamageType == tower->DamageType();
}

// Without a modifier manager, the value comes back unchanged.
AttributeValue WithCurrentModifiers(const AttributeDefinition* attribute, const ATowerDefinition* tower, AttributeValue value) {
    auto* modifiers = Orvo::Core::AGame::Service<Orvo::Modifiers::ModifierManager>();
    if (!modifiers || !attribute) return value;
    std::vector<const Orvo::Modifiers::IModifier*> added;
    for (const auto& modifier : modifiers->CurrentModifiers()) {
        auto* raised = Engine::As<IAttributeModifier>(modifier.get());
        if (raised && raised->Attribute() == attribute && Affects(*modifier, tower)) added.push_back(modifier.get());
    }
    // Integers stay integers and return here. Any other value must hold a float, or std::get
    // throws.
    if (const int* integer = std::get_if<int>(&value)) return Orvo::Modifiers::IntModifiableVariable(*integer).GetValueWith(added);
    float base = std::get<float>(value), total = Orvo::Modifiers::FloatModifiableVariable(base).GetValueWith(added);
    // The limit for cooldowns needs the base value as well as the modified one.
    return attribute == GlobalAttributes::Cooldown() ? AttachmentConfig::LimitCooldown(base, total) : total;
}

}  // namespace Entities::Level
