/*
 * Declares the save tree for cosmetics: a root with modules, each with its equipped cosmetic and a
 * node per cosmetic. Nodes are created on first request and shared through the maps. Loaded
 * children must be registered with their parent, which the root does in Initialize and a module
 * does in OnRegistered.
 */
#pragma once

#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"

// The profile cosmetics in the player's save.
namespace Entities::Profile {

class AProfileCosmeticDefinition;

class ProfileCosmeticSaveData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<ProfileCosmeticSaveData>& type);
    bool IsUnlocked = false;
    bool IsNew = false;  // true until the player has looked at the cosmetic
};

class CosmeticModuleSaveData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<CosmeticModuleSaveData>& type);
    ProfileCosmeticSaveData& GetOrCreateCosmeticData(const AProfileCosmeticDefinition& cosmetic);
    AProfileCosmeticDefinition* EquippedCosmetic() const { return _selected.Get(); }
    void SetEquippedCosmetic(AProfileCosmeticDefinition* cosmetic);

protected:
    // Children from a loaded save never pass through GetOrCreateCosmeticData, so they are
    // registered here.
    void OnRegistered() override { RegisterNodes(_cosmeticData); }
    void OnUnregistered() override { UnregisterNodes(_cosmeticData); }

private:
    Engine::Ref<AProfileCosmeticDefinition> _selected;
    // Keyed by the SaveID of the cosmetic. The map owns the nodes, and RegisterNode gets only a
    // raw pointer.
    std::map<std::string, std::shared_ptr<ProfileCosmeticSaveData>> _cosmeticData;
};

class CosmeticSystemSaveData : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<CosmeticSystemSaveData>& type);
    void Initialize() override { RegisterNodes(_moduleData); }
    // Stays false once a module node exists, even one without cosmetics.
    bool IsEmpty() const { return _moduleData.empty(); }
    CosmeticModuleSaveData& GetOrCreateModuleData(const std::string& moduleID);

private:
    std::map<std::string, std::shared_ptr<CosmeticModuleSaveData>> _moduleData;
};

class CosmeticDataVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<CosmeticSystemSaveData>> {};

}  // namespace Entities::Profile
