/*
 * Decides whether a bonus may act on a receiver. The enemy constraint asks for the unit behind the
 * receiver and checks its kind, while the tower constraints compare IDs with the filters that the
 * receiver answers to through HasFilter. A receiver without the needed interface is rejected, not
 * treated as an error.
 */
#include "game/level/fight/attributes/ModifierConstraints.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/towers/TowerFilters.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

using Orvo::Modifiers::IModifierReceiver;
using Orvo::Modifiers::IModifierReceiverFilter;

static bool HasFilter(IModifierReceiver& receiver, std::string_view filter) {
    auto* receiverFilter = Engine::As<IModifierReceiverFilter>(&receiver);
    // An empty filter matches nothing, so a constraint with an empty ScopeID applies to no
    // receiver instead of to the whole tower.
    return receiverFilter && !filter.empty() && receiverFilter->HasModifierFilter(filter);
}

IUnit* OwnerOf(IModifierReceiver& receiver, UnitKind kind) {
    auto* component = Engine::As<IUnitComponent>(&receiver);
    IUnit* owner = component ? component->OwnerUnit() : nullptr;
    // A component can be without an owner, so the unit is checked before its kind is read.
    return owner && owner->Kind() == kind ? owner : nullptr;
}

bool EnemyModifierApplyConstraint::CanApplyTo(IModifierReceiver& receiver) const { return OwnerOf(receiver, UnitKind::Enemy); }

bool SpecificPlayerTowerModifierConstraint::CanApplyTo(IModifierReceiver& receiver) const {
    if (Definition) return HasFilter(receiver, Definition->UniqueID());
    // Logs only if the reference was never set. One that was set but yields no definition rejects
    // the receiver silently.
    if (!Definition.WasSet()) Debug::LogError("SpecificPlayerTowerModifierConstraint: TowerDefinition is null");
    return false;
}

bool SpecificTowerScopeModifierConstraint::CanApplyTo(IModifierReceiver& receiver) const {
    // The same receiver must match both the tower and the scope, since a scope alone doesn't tell
    // which tower it belongs to.
    return Definition && HasFilter(receiver, Definition->UniqueID()) && HasFilter(receiver, ScopeID);
}

DynamicTowerModifierConstraint::DynamicTowerModifierConstraint(const ITowerFilter& filter) {
    // Copies the IDs, so the filter needn't outlive the constructor. The filter must not return
    // null towers.
    for (ATowerDefinition* tower : filter.GetTowers()) _towerIDs.push_back(tower->UniqueID());
    if (_towerIDs.empty()) Debug::LogError(Engine::Type::NameOf(filter) + " maps to no towers, modifiers constrained by it will never apply");
}

bool DynamicTowerModifierConstraint::CanApplyTo(IModifierReceiver& receiver) const {
    // One matching ID is enough.
    return std::ranges::any_of(_towerIDs, [&](const std::string& id) { return HasFilter(receiver, id); });
}

void SpecificPlayerTowerModifierConstraint::Describe(Engine::TypeBuilder<SpecificPlayerTowerModifierConstraint>& type) {
    type.SaveName("SpecificPlayerTowerModifierConstraint");
    type.Both("towerDefinition", &SpecificPlayerTowerModifierConstraint::Definition);
}
void SpecificTowerScopeModifierConstraint::Describe(Engine::TypeBuilder<SpecificTowerScopeModifierConstraint>& type) {
    type.SaveName("SpecificTowerScopeModifierConstraint");
    type.Both("towerDefinition", &SpecificTowerScopeModifierConstraint::Definition);
    type.Both<&SpecificTowerScopeModifierConstraint::ScopeID>();
}
static const Engine::Described<EnemyModifierApplyConstraint> described;

}  // namespace Entities::Level
