/*
 * Finds or creates the save nodes for cosmetics, one level at a time: the system holds modules by
 * ID, and a module holds its cosmetics by save ID. A new node is stored in its map, registered
 * with its parent and marks the save dirty, while an existing one is returned untouched.
 */
#include "game/meta/profile/CosmeticSaveData.h"

#include "engine/types/Type.h"
#include "game/meta/profile/ProfileCosmetics.h"

namespace Entities::Profile {

using Orvo::Saving::DirtyFlag;

ProfileCosmeticSaveData& CosmeticModuleSaveData::GetOrCreateCosmeticData(const AProfileCosmeticDefinition& cosmetic) {
    // The operator[] adds an empty pointer for an unknown ID, and the reference lets the
    // assignment below fill that same map entry.
    auto& data = _cosmeticData[cosmetic.SaveID()];
    if (data) return *data;
    data = std::make_shared<ProfileCosmeticSaveData>();
    RegisterNode(data.get());
    // The write waits for the end of the frame, so flags that the caller sets right after this
    // call are included.
    SetDirty(DirtyFlag::OnEndOfFrame);
    return *data;
}

void CosmeticModuleSaveData::SetEquippedCosmetic(AProfileCosmeticDefinition* cosmetic) {
    if (_selected == cosmetic) return;
    _selected = cosmetic;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

CosmeticModuleSaveData& CosmeticSystemSaveData::GetOrCreateModuleData(const std::string& moduleID) {
    auto& data = _moduleData[moduleID];
    if (data) return *data;
    data = std::make_shared<CosmeticModuleSaveData>();
    RegisterNode(data.get());
    SetDirty(DirtyFlag::OnEndOfFrame);
    return *data;
}

void ProfileCosmeticSaveData::Describe(Engine::TypeBuilder<ProfileCosmeticSaveData>& type) {
    type.Saved("un", &ProfileCosmeticSaveData::IsUnlocked);
    type.Saved("n", &ProfileCosmeticSaveData::IsNew);
}
void CosmeticModuleSaveData::Describe(Engine::TypeBuilder<CosmeticModuleSaveData>& type) {
    type.Saved<&CosmeticModuleSaveData::_selected, &CosmeticModuleSaveData::_cosmeticData>();
}
void CosmeticSystemSaveData::Describe(Engine::TypeBuilder<CosmeticSystemSaveData>& type) { type.Saved<&CosmeticSystemSaveData::_moduleData>(); }
static const Engine::Described<CosmeticDataVariable> described;

}  // namespace Entities::Profile
