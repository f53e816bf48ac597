/*
 * Decides whether a bonus may apply to a receiver, by tracing the receiver back to an enemy or a
 * tower and comparing that with the constraint's setting. Parts of a unit are traced through their
 * owner, other receivers through the tower IDs in their filter list. A receiver that leads to no
 * enemy or tower is rejected, except that the player constraint also accepts the player's
 * variables and any part of the hero.
 */
#include "game/level/fight/attributes/KindConstraints.h"

#include "engine/types/Type.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/TowerKinds.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

using Orvo::Modifiers::IModifierReceiver;
using Orvo::Modifiers::IModifierReceiverFilter;

namespace {

EnemyDefinition* EnemyOf(IModifierReceiver& receiver) {
    auto* enemy = Engine::As<EnemyController>(OwnerOf(receiver, UnitKind::Enemy));
    return enemy ? &enemy->Definition() : nullptr;
}

// Returns the receiver only if it is an attachment and a hero owns it, so attachments of enemies
// give null.
AAttachmentController* PlayerAttachmentOf(IModifierReceiver& receiver) {
    auto* attachment = Engine::As<AAttachmentController>(&receiver);
    return attachment && OwnerOf(receiver, UnitKind::Hero) ? attachment : nullptr;
}

// Returns the tower to which the receiver belongs, or null. The receiver can be the tower's weapon, or an explosion, an area or an effect that the
// tower causes.
ATowerDefinition* TowerOf(IModifierReceiver& receiver) {
    // An attachment is settled here: without a parent tower the result is null, and the filter
    // list isn't tried.
    if (AAttachmentController* attachment = PlayerAttachmentOf(receiver))
        return attachment->ParentTower() ? attachment->ParentTower()->Definition() : nullptr;
    auto* filter = Engine::Is<IUnitComponent>(&receiver) ? nullptr : Engine::As<IModifierReceiverFilter>(&receiver);
    auto* towers = filter ? TowerDefinitionsTranslator::Instance() : nullptr;
    if (!towers) return nullptr;
    const std::vector<std::string>& ids = filter->ModifierFiltersList();
    // The first ID that belongs to a tower decides. In a list of a non-tower ID followed by two
    // tower IDs, the second entry is taken.
    auto towerID = std::ranges::find_if(ids, [&](const std::string& id) { return towers->ContainsDefinition(id); });
    return towerID == ids.end() ? nullptr : towers->GetDefinition(*towerID);
}

}  // namespace

bool EnemyClassModifierConstraint::CanApplyTo(IModifierReceiver& receiver) const {
    // Without a class set, the constraint matches no enemy.
    EnemyDefinition* enemy = EnemyClass ? EnemyOf(receiver) : nullptr;
    return enemy && EnemyClass == enemy->EnemyClass();
}

// The check for null is needed because EnemyOf returns null for anything but an enemy, and two
// nulls would count as equal.
bool EnemySpecificModifierConstraint::CanApplyTo(IModifierReceiver& receiver) const { return Definition && Definition == EnemyOf(receiver); }

bool PlayerModifierApplyConstraint::CanApplyTo(IModifierReceiver& receiver) const {
    if (Engine::Is<IPlayerVariableOwner>(&receiver)) return true;
    // For a part of a unit the owner alone decides, so its filter list is never read.
    if (Engine::Is<IUnitComponent>(&receiver)) return OwnerOf(receiver, UnitKind::Hero);
    auto* filter = Engine::As<IModifierReceiverFilter>(&receiver);
    auto* towers = filter ? TowerDefinitionsTranslator::Instance() : nullptr;
    return towers && std::ranges::any_of(filter->ModifierFiltersList(), [&](const std::string& id) { return towers->ContainsDefinition(id); });
}

bool PlayerTowerTypeModifierConstraint::CanApplyTo(IModifierReceiver& receiver) const {
    if (AAttachmentController* attachment = PlayerAttachmentOf(receiver)) {
        // An attachment is judged by its own settings, not by its parent tower: weapon settings
        // count as Offensive. Any other settings pass only if TowerType isn't Offensive, since
        // both sides are then false.
        return Engine::Is<WeaponConfig>(attachment->BaseConfig()) == (TowerType == Level::TowerType::Offensive);
    }
    // Attachments of the hero have returned above, so only the search by ID in TowerOf can still
    // find a tower.
    ATowerDefinition* tower = TowerOf(receiver);
    return tower && tower->TowerType() == TowerType;
}

bool TowerCategoryModifierConstraint::CanApplyTo(IModifierReceiver& receiver) const {
    ATowerDefinition* tower = TowerOf(receiver);
    return tower && Engine::Holds(Categories, tower->Category());
}

// As with enemies, an unset definition must not match the null that TowerOf returns for a receiver
// without a tower.
bool TowerDefinitionModifierConstraint::CanApplyTo(IModifierReceiver& receiver) const { return Definition && Definition == TowerOf(receiver); }

bool TowersByDamageTypeModifierConstraint::CanApplyTo(IModifierReceiver& receiver) const {
    ATowerDefinition* tower = TowerOf(receiver);
    return tower && DamageType.Get() == tower->DamageType();
}

void EnemyClassModifierConstraint::Describe(Engine::TypeBuilder<EnemyClassModifierConstraint>& type) {
    type.Field<&EnemyClassModifierConstraint::EnemyClass>();
}
void EnemySpecificModifierConstraint::Describe(Engine::TypeBuilder<EnemySpecificModifierConstraint>& type) {
    type.Field("enemyDefinition", &EnemySpecificModifierConstraint::Definition);
}
// There is nothing to describe, because this constraint has no settings and looks only at the
// receiver.
void PlayerModifierApplyConstraint::Describe(Engine::TypeBuilder<PlayerModifierApplyConstraint>&) {}
void PlayerTowerTypeModifierConstraint::Describe(Engine::TypeBuilder<PlayerTowerTypeModifierConstraint>& type) {
    type.Field<&PlayerTowerTypeModifierConstraint::TowerType>();
}
void TowerCategoryModifierConstraint::Describe(Engine::TypeBuilder<TowerCategoryModifierConstraint>& type) {
    type.Field<&TowerCategoryModifierConstraint::Categories>();
}
void TowerDefinitionModifierConstraint::Describe(Engine::TypeBuilder<TowerDefinitionModifierConstraint>& type) {
    type.Field("towerDefinition", &TowerDefinitionModifierConstraint::Definition);
}
void TowersByDamageTypeModifierConstraint::Describe(Engine::TypeBuilder<TowersByDamageTypeModifierConstraint>& type) {
    type.Field<&TowersByDamageTypeModifierConstraint::DamageType>();
}
static const Engine::Described<PlayerModifierApplyConstraint> described;

}  // namespace Entities::Level
