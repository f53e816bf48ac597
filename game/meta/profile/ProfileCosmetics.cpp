/*
 * Keeps one cosmetic's unlocked and new flags in the save data that its module hands over.
 * Initialize must run first: it unlocks the cosmetic at once, waits for its requirement, or leaves
 * an already unlocked one as it is. Before that, and again after PlayModeEnded, the cosmetic reads
 * as locked and Unlock has no effect.
 */
#include "game/meta/profile/ProfileCosmetics.h"

#include "engine/types/Type.h"
#include "game/meta/profile/CosmeticModules.h"

namespace Entities::Profile {

using Orvo::Saving::DirtyFlag;

void AProfileCosmeticDefinition::Initialize(AProfileCosmeticModuleDefinition& module, ProfileCosmeticSaveData& saveData) {
    // A module can load more than once, so a wait from the previous load is ended before another
    // begins.
    _unlocking.End();
    _ownerModule = &module;
    _saveData = &saveData;
    if (IsUnlocked()) return;
    if (_unlockedByDefault) return Unlock(false);
    if (_autoUnlockRequirement) _unlocking.Begin(_autoUnlockRequirement.get(), {this, [this] { Unlock(true); }});
}

void AProfileCosmeticDefinition::PlayModeEnded() {
    _unlocking.End();
    _saveData = nullptr;
    _ownerModule = nullptr;
}

void AProfileCosmeticDefinition::Unlock(bool isNew) {
    // With isNew, an unlocked cosmetic passes and is marked as new again.
    if (!_saveData || (IsUnlocked() && !isNew)) return;
    _saveData->IsUnlocked = true;
    _saveData->IsNew = isNew;
    _saveData->SetDirty(DirtyFlag::OnEndOfFrame);
    _ownerModule->RefreshNewCosmeticNotification();
}

void AProfileCosmeticDefinition::SetSeen() {
    if (!IsNew()) return;
    _saveData->IsNew = false;
    _saveData->SetDirty(DirtyFlag::OnEndOfFrame);
    _ownerModule->RefreshNewCosmeticNotification();
}

bool AProfileCosmeticDefinition::IsEquipped() const { return _ownerModule && _ownerModule->EquippedCosmetic() == this; }

void AProfileCosmeticDefinition::Describe(Engine::TypeBuilder<AProfileCosmeticDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Fields<&AProfileCosmeticDefinition::_visuals, &AProfileCosmeticDefinition::_unlockedByDefault>();
    type.Field("unlockRequirement", &AProfileCosmeticDefinition::_autoUnlockRequirement);
}
static const Engine::Described<AvatarDefinition, FrameDefinition, InvalidatedProfileCosmeticDefinition, ProfileCosmeticDefinitionTranslator>
    described;

}  // namespace Entities::Profile
