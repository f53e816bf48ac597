#pragma once

#include "framework/ui/Fwd.h"
#include "game/meta/profile/ProfileCosmetics.h"

namespace Entities::Profile {

// A type of profile cosmetics, such as avatars. Ignores cosmetics of other types in its list.
class AProfileCosmeticModuleDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Cosmetics = std::vector<Engine::Ref<AProfileCosmeticDefinition>>;
    static void Describe(Engine::TypeBuilder<AProfileCosmeticModuleDefinition>& type);

    void Load(CosmeticSystemSaveData& data);
    const Cosmetics& AvailableCosmetics() const { return _availableCosmetics; }
    AProfileCosmeticDefinition* DefaultCosmetic() const { return _defaultCosmetic.Get(); }
    AProfileCosmeticDefinition* EquippedCosmetic() const { return _saveData ? _saveData->EquippedCosmetic() : nullptr; }
    // Equips the cosmetic. Returns false if the player doesn't own it.
    bool TryEquip(AProfileCosmeticDefinition* cosmetic);
    // Updates the badge with the number of new cosmetics.
    void RefreshNewCosmeticNotification();
    Orvo::Utils::SafeSignal<> CosmeticChangedSignal;  // sent when a cosmetic was unlocked, looked at or equipped

protected:
    void PlayModeEnded() override { _saveData = nullptr; }
    virtual bool HasSupportedType(const AProfileCosmeticDefinition& cosmetic) const = 0;
    virtual void OnEquipped() = 0;

private:
    bool IsValidCosmetic(const AProfileCosmeticDefinition* cosmetic) const { return cosmetic && Engine::Holds(_availableCosmetics, cosmetic); }

    Engine::Ref<AProfileCosmeticDefinition> _defaultCosmetic;
    Cosmetics _availableCosmetics;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _newCosmeticNotification;
    Engine::Ref<CosmeticModuleSaveData> _saveData;
};

class AvatarCosmeticModule : public AProfileCosmeticModuleDefinition {
public:
    AvatarDefinition* Avatar() const { return Engine::As<AvatarDefinition>(EquippedCosmetic()); }
    Orvo::Utils::SafeSignal<AvatarDefinition*> OnAvatarChanged;

protected:
    bool HasSupportedType(const AProfileCosmeticDefinition& cosmetic) const override { return Engine::Is<const AvatarDefinition>(&cosmetic); }
    void OnEquipped() override { OnAvatarChanged.Dispatch(Avatar()); }
};

class FrameCosmeticModule : public AProfileCosmeticModuleDefinition {
public:
    FrameDefinition* Frame() const { return Engine::As<FrameDefinition>(EquippedCosmetic()); }
    Orvo::Utils::SafeSignal<FrameDefinition*> OnFrameChanged;

protected:
    bool HasSupportedType(const AProfileCosmeticDefinition& cosmetic) const override { return Engine::Is<const FrameDefinition>(&cosmetic); }
    void OnEquipped() override { OnFrameChanged.Dispatch(Frame()); }
};

}  // namespace Entities::Profile
