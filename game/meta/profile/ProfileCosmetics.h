#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/unlockables/RequirementWait.h"
#include "game/meta/profile/CosmeticSaveData.h"

// Cosmetics for the player's profile, such as avatars and frames. Each type has a module, which stores the unlocked cosmetics and the equipped one.
namespace Entities::Profile {

class AProfileCosmeticModuleDefinition;

class AProfileCosmeticDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AProfileCosmeticDefinition>& type);
    const Orvo::VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }
    // Returns the condition that unlocks the cosmetic automatically. Returns null if the cosmetic is unlocked by default.
    Orvo::Unlockables::IRequirement* AutoUnlockRequirement() const { return _unlockedByDefault ? nullptr : _autoUnlockRequirement.get(); }
    AProfileCosmeticModuleDefinition* OwnerModule() const { return _ownerModule.Get(); }

    // Connects the cosmetic with its saved data. Called each time the module is loaded.
    void Initialize(AProfileCosmeticModuleDefinition& module, ProfileCosmeticSaveData& saveData);
    bool IsUnlocked() const { return _saveData && _saveData->IsUnlocked; }
    void Unlock(bool isNew);
    bool IsNew() const { return _saveData && _saveData->IsNew; }
    void SetSeen();
    bool IsEquipped() const;

protected:
    void PlayModeEnded() override;

private:
    Orvo::VisualPresets::VisualPresetBundle _visuals;
    bool _unlockedByDefault = true;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _autoUnlockRequirement;
    Engine::Ref<ProfileCosmeticSaveData> _saveData;
    Engine::Ref<AProfileCosmeticModuleDefinition> _ownerModule;
    Orvo::Unlockables::RequirementWait _unlocking;
};

class AvatarDefinition : public AProfileCosmeticDefinition {};
class FrameDefinition : public AProfileCosmeticDefinition {};
class InvalidatedProfileCosmeticDefinition : public AProfileCosmeticDefinition {};
class ProfileCosmeticDefinitionTranslator
    : public Orvo::Saving::DefinitionsTranslator<AProfileCosmeticDefinition, ProfileCosmeticDefinitionTranslator,
                                                 InvalidatedProfileCosmeticDefinition> {};

}  // namespace Entities::Profile
