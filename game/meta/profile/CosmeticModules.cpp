/*
 * Connects a list of cosmetics to its saved state, and handles equipping and the badge for new
 * items. Load must run first: it finds the module's save data, drops entries of the wrong type,
 * initializes the rest and makes sure the default is unlocked. Until then TryEquip refuses
 * everything. Changes are announced through CosmeticChangedSignal, and subclasses add their own
 * signal in OnEquipped.
 */
#include "game/meta/profile/CosmeticModules.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"

namespace Entities::Profile {

void AProfileCosmeticModuleDefinition::Load(CosmeticSystemSaveData& data) {
    _saveData = &data.GetOrCreateModuleData(UniqueID());
    // Removes entries of the wrong type and logs each one. Null entries stay in the list, so every
    // later loop has to check for them.
    std::erase_if(_availableCosmetics, [this](const auto& cosmetic) {
        if (!cosmetic || HasSupportedType(*cosmetic)) return false;
        return Debug::LogError(fmt::format("{} has the wrong type for {}", cosmetic->UniqueID(), UniqueID()), this), true;
    });
    for (const auto& cosmetic : _availableCosmetics) {
        if (cosmetic) cosmetic->Initialize(*this, _saveData->GetOrCreateCosmeticData(*cosmetic));
    }
    if (_defaultCosmetic) {
        _defaultCosmetic->Unlock(false);
        // If the saved cosmetic is missing or no longer in the list, the default takes its place.
        // This writes straight to the save data, so OnEquipped isn't called.
        if (!IsValidCosmetic(EquippedCosmetic())) _saveData->SetEquippedCosmetic(_defaultCosmetic.Get());
    }
    RefreshNewCosmeticNotification();
}

bool AProfileCosmeticModuleDefinition::TryEquip(AProfileCosmeticDefinition* cosmetic) {
    if (!_saveData) return false;
    // The null check has to come first, because the other cases use the cosmetic's ID.
    std::string refusal = !cosmetic                    ? "Cannot set null cosmetic"
                          : !IsValidCosmetic(cosmetic) ? fmt::format("Cosmetic {} is not valid for this module", cosmetic->UniqueID())
                          : !cosmetic->IsUnlocked()    ? fmt::format("Cosmetic {} is not unlocked, cannot equip", cosmetic->UniqueID())
                                                       : "";
    if (!refusal.empty()) return Debug::LogWarning(refusal, this), false;
    // Equipping the current cosmetic again succeeds without sending signals.
    if (EquippedCosmetic() == cosmetic) return true;
    _saveData->SetEquippedCosmetic(cosmetic);
    OnEquipped();
    CosmeticChangedSignal.Dispatch();
    return true;
}

void AProfileCosmeticModuleDefinition::RefreshNewCosmeticNotification() {
    auto count = std::ranges::count_if(_availableCosmetics, [](const auto& cosmetic) { return cosmetic && cosmetic->IsNew(); });
    if (_newCosmeticNotification) _newCosmeticNotification->SetOwnNotificationsCount(static_cast<int>(count));
    // Sent on every refresh, even if the count is the same as before.
    CosmeticChangedSignal.Dispatch();
}

void AProfileCosmeticModuleDefinition::Describe(Engine::TypeBuilder<AProfileCosmeticModuleDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("default", &AProfileCosmeticModuleDefinition::_defaultCosmetic);
    type.Field("cosmetics", &AProfileCosmeticModuleDefinition::_availableCosmetics);
    type.Field("newNotification", &AProfileCosmeticModuleDefinition::_newCosmeticNotification);
}
static const Engine::Described<AvatarCosmeticModule, FrameCosmeticModule> described;

}  // namespace Entities::Profile
