#pragma once

#include "engine/types/Type.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "framework/stats/features/ConditionDescriptions.h"

namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}
namespace Entities::Level {
class ILevelableProfileManager;
}

// The pictures that decorate the player's profile. Each kind of them is a module, which knows what he has and what he shows.
namespace Entities::Profile {

class AProfileCosmeticDefinition;
class AProfileCosmeticModuleDefinition;

// The level that the player has reached.
class ProfileLevelRequirement : public Orvo::Unlockables::AIntRequirement {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelRequirement>& type);
    int Level() const { return ActivationValue(); }
    void RegisterListeners() override;
    void UnregisterListeners() override;

protected:
    std::optional<int> TryGetValue() const override;

private:
    void Follow(Level::ILevelableProfileManager& profile);
    void OnLevelChanged(int) { DispatchStateChanged(); }
    bool _isListening = false;
};

// What a save holds

class ProfileCosmeticSaveData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<ProfileCosmeticSaveData>& type);
    bool IsUnlocked = false;
    bool IsNew = false;  // he hasn't looked at it yet
};

class CosmeticModuleSaveData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<CosmeticModuleSaveData>& type);
    ProfileCosmeticSaveData& GetOrCreateCosmeticData(const AProfileCosmeticDefinition& cosmetic);
    AProfileCosmeticDefinition* EquippedCosmetic() const { return _selected.Get(); }
    void SetEquippedCosmetic(AProfileCosmeticDefinition* cosmetic);

protected:
    void OnRegistered() override { RegisterNodes(_cosmeticData); }
    void OnUnregistered() override { UnregisterNodes(_cosmeticData); }

private:
    Engine::Ref<AProfileCosmeticDefinition> _selected;
    std::map<std::string, std::shared_ptr<ProfileCosmeticSaveData>> _cosmeticData;
};

class CosmeticSystemSaveData : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<CosmeticSystemSaveData>& type);
    void Initialize() override { RegisterNodes(_moduleData); }
    CosmeticModuleSaveData& GetOrCreateModuleData(const std::string& moduleID);

private:
    std::map<std::string, std::shared_ptr<CosmeticModuleSaveData>> _moduleData;
};

class CosmeticDataVariable : public Orvo::Saving::APersistentTreeVariable<CosmeticSystemSaveData> {
public:
    // It holds another save now, such as one from the cloud.
    Engine::Signal<> Replaced;

protected:
    void OnValueReplaced() override {
        APersistentTreeVariable::OnValueReplaced();
        Replaced.Dispatch();
    }
};

// What there is

class AProfileCosmeticDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AProfileCosmeticDefinition>& type);
    const Orvo::VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }
    // None for one that every player has.
    Orvo::Unlockables::IRequirement* AutoUnlockRequirement() const { return _unlockedByDefault ? nullptr : _autoUnlockRequirement.get(); }
    AProfileCosmeticModuleDefinition* OwnerModule() const { return _ownerModule.Get(); }

    // Comes with each load of its module.
    void Initialize(AProfileCosmeticModuleDefinition& module, ProfileCosmeticSaveData& saveData);
    bool IsUnlocked() const { return _saveData && _saveData->IsUnlocked; }
    void Unlock(bool isNew);
    bool IsNew() const { return _saveData && _saveData->IsNew; }
    void SetSeen();
    bool IsEquipped() const;

protected:
    void PlayModeEnded() override;

private:
    void OnRequirementChanged();
    void StopWaiting();

    Orvo::VisualPresets::VisualPresetBundle _visuals;
    bool _unlockedByDefault = true;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _autoUnlockRequirement;
    Engine::Ref<ProfileCosmeticSaveData> _saveData;
    Engine::Ref<AProfileCosmeticModuleDefinition> _ownerModule;
    bool _isWaiting = false;
};

class AvatarDefinition : public AProfileCosmeticDefinition {
public:
    static void Describe(Engine::TypeBuilder<AvatarDefinition>& type) { type.Base<AProfileCosmeticDefinition>(); }
};
class FrameDefinition : public AProfileCosmeticDefinition {
public:
    static void Describe(Engine::TypeBuilder<FrameDefinition>& type) { type.Base<AProfileCosmeticDefinition>(); }
};
class InvalidatedProfileCosmeticDefinition : public AProfileCosmeticDefinition {
public:
    static void Describe(Engine::TypeBuilder<InvalidatedProfileCosmeticDefinition>& type) { type.Base<AProfileCosmeticDefinition>(); }
};
class ProfileCosmeticDefinitionTranslator
    : public Orvo::Saving::DefinitionsTranslator<AProfileCosmeticDefinition, ProfileCosmeticDefinitionTranslator,
                                                 InvalidatedProfileCosmeticDefinition> {};

class AProfileCosmeticModuleDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Cosmetics = std::vector<Engine::Ref<AProfileCosmeticDefinition>>;
    static void Describe(Engine::TypeBuilder<AProfileCosmeticModuleDefinition>& type);

    void Load(CosmeticSystemSaveData& data);
    const Cosmetics& AvailableCosmetics() const { return _availableCosmetics; }
    AProfileCosmeticDefinition* EquippedCosmetic() const { return _saveData ? _saveData->EquippedCosmetic() : nullptr; }
    // Only one that he has.
    bool TryEquip(AProfileCosmeticDefinition* cosmetic);
    // A badge counts those that he hasn't looked at.
    void RefreshNewCosmeticNotification();
    Orvo::Utils::SafeSignal<> CosmeticChangedSignal;  // something was unlocked, looked at or equipped

protected:
    void PlayModeEnded() override { _saveData = nullptr; }

private:
    bool IsValidCosmetic(const AProfileCosmeticDefinition* cosmetic) const { return cosmetic && Engine::Holds(_availableCosmetics, cosmetic); }

    Engine::Ref<AProfileCosmeticDefinition> _defaultCosmetic;
    Cosmetics _availableCosmetics;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _newCosmeticNotification;
    Engine::Ref<CosmeticModuleSaveData> _saveData;
};

class AvatarCosmeticModule : public AProfileCosmeticModuleDefinition {
public:
    static void Describe(Engine::TypeBuilder<AvatarCosmeticModule>& type) { type.Base<AProfileCosmeticModuleDefinition>(); }
};
class FrameCosmeticModule : public AProfileCosmeticModuleDefinition {
public:
    static void Describe(Engine::TypeBuilder<FrameCosmeticModule>& type) { type.Base<AProfileCosmeticModuleDefinition>(); }
};

}  // namespace Entities::Profile
