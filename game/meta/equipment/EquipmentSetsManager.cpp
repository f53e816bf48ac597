/*
 * Remembers the active equipment set in the save and tells listeners when it changes. Loading
 * writes the default set into a save without a valid one, while ActiveEquipmentSet only falls back
 * to it and leaves the save alone.
 */
#include "game/meta/equipment/EquipmentSetsManager.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/meta/equipment/IVipStatus.h"

namespace Entities::Equipment {

bool EquipmentSetDefinition::IsLocked() const {
    // The service is looked up only for sets that require VIP. If it is missing, such a set counts
    // as locked.
    auto* vip = _requireVIP ? Orvo::Core::AGame::Service<IVipStatus>() : nullptr;
    return _requireVIP && !(vip && (vip->IsBasicActive() || vip->IsPremiumActive()));
}

void EquipmentSetsData::SetActiveEquipmentSet(EquipmentSetDefinition& set) {
    if (_activeEquipmentSet == &set) return;
    _activeEquipmentSet = &set;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

Engine::Task<> EquipmentSetsManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    EquipmentSetDefinition* stored = _save->GetValue()->ActiveEquipmentSet();
    // Writes to the save data directly, so no change signal is sent while loading.
    if (!stored || !stored->IsValid()) _save->GetValue()->SetActiveEquipmentSet(*_defaultEquipmentSet);
    co_return;
}

// Returns the default set if the save contains no valid one, for example after it was replaced by a save from the cloud.
EquipmentSetDefinition& EquipmentSetsManager::ActiveEquipmentSet() const {
    EquipmentSetDefinition* active = _save->GetValue()->ActiveEquipmentSet();
    return active && active->IsValid() ? *active : *_defaultEquipmentSet;
}

void EquipmentSetsManager::SetActiveEquipmentSet(EquipmentSetDefinition* set) {
    // Compares with the set in effect, which can be the default one, so listeners aren't told
    // about a set that was already in use.
    if (!set || set == &ActiveEquipmentSet()) return;
    _save->GetValue()->SetActiveEquipmentSet(*set);
    // Sent after the save has changed, so that listeners who ask for the active set get the new
    // one.
    ActiveEquipmentSetChangedSignal.Dispatch();
}

void EquipmentSetDefinition::Describe(Engine::TypeBuilder<EquipmentSetDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Fields<&EquipmentSetDefinition::_requireVIP, &EquipmentSetDefinition::_visual>();
}
// Saves contain this key, so it has to stay the same even if the field is renamed.
void EquipmentSetsData::Describe(Engine::TypeBuilder<EquipmentSetsData>& type) { type.Saved("actEqS", &EquipmentSetsData::_activeEquipmentSet); }
void EquipmentSetsManager::Describe(Engine::TypeBuilder<EquipmentSetsManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&EquipmentSetsManager::_defaultEquipmentSet>().Needed();
    type.Field<&EquipmentSetsManager::_save>().Needed();
}
static const Engine::Described<EquipmentSetDefinitionsTranslator, EquipmentSetsDataVariable> described;

}  // namespace Entities::Equipment
