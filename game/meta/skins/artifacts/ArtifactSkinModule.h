#pragma once

#include "game/level/fight/run/IModBehaviour.h"
#include "game/meta/skins/GachaSkins.h"

namespace Entities::Equipment {
class EquipmentSetDefinition;
class EquipmentSetsManager;
}  // namespace Entities::Equipment
namespace Entities::Level {
}

// Relics: skins that the player lays into a few slots, for each of his sets of equipment anew. Those in the slots of the set that he plays
// with change the rules of his battles.
namespace Entities::Skins {

using Equipment::EquipmentSetDefinition;
class ArtifactDefinition;

class ArtifactSlotDefinition : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSlotDefinition>& type);
    const std::vector<Engine::Ref<RarityDefinition>>& AllowedRarities() const { return _allowedRarities; }
    bool AllowsRarity(const RarityDefinition* rarity) const { return _allowedRarities.empty() || Engine::Holds(_allowedRarities, rarity); }

private:
    std::vector<Engine::Ref<RarityDefinition>> _allowedRarities;  // none allows all
};

class ArtifactConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ArtifactConfig>& type);
    int SlotCount() const { return static_cast<int>(_slots.size()); }
    const ArtifactSlotDefinition* GetSlot(int index) const { return index < 0 || index >= SlotCount() ? nullptr : _slots[index].Get(); }

private:
    std::vector<Engine::Ref<ArtifactSlotDefinition>> _slots;
};

// Something that players are told and that has no effect.
struct VisualBonus {
    static void Describe(Engine::TypeBuilder<VisualBonus>& type);
    Orvo::VisualPresets::VisualPresetDefinedBundle Visual;
};

class ArtifactDefinition : public AGachaSkinDefinition, public Level::IModBehaviourDefinition {
public:
    static void Describe(Engine::TypeBuilder<ArtifactDefinition>& type);
    const std::string& UniqueID() const override { return AGachaSkinDefinition::UniqueID(); }
    std::string ModifierIdPrefix() const override { return "artifact"; }
    // None for one that brings numbers alone.
    const Level::IModBehaviourTemplate* BehaviourTemplate() const { return _behaviourTemplate.get(); }
    const std::vector<VisualBonus>& VisualBonuses() const { return _visualBonuses; }

    bool IsEquipped() const override;
    void Equip() override;

private:
    std::shared_ptr<Level::IModBehaviourTemplate> _behaviourTemplate;
    std::vector<VisualBonus> _visualBonuses;
};

class ArtifactModuleSaveData : public AGachaSkinModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<ArtifactModuleSaveData>& type);
    std::vector<ArtifactDefinition*> GetEquipped(const EquipmentSetDefinition& set) const;
    ArtifactDefinition* GetEquipped(const EquipmentSetDefinition& set, int slot) const;
    int GetSlotOf(const EquipmentSetDefinition& set, const ArtifactDefinition& artifact) const;  // -1 for none
    // None empties the slot.
    void SetEquipped(const EquipmentSetDefinition& set, int slot, ArtifactDefinition* artifact);

private:
    using Slots = std::map<int, Engine::Ref<ABaseSkinDefinition>>;
    const Slots& SlotsOf(const EquipmentSetDefinition& set) const;
    std::map<std::string, Slots> _equippedBySet;  // a relic that left the game stays in the save, and counts as none
};

class ArtifactSkinModule : public ASkinModule<ArtifactDefinition, ArtifactModuleSaveData, AGachaSkinModule> {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSkinModule>& type);

    int SlotCount() const { return _artifactConfig ? _artifactConfig->SlotCount() : 0; }
    const ArtifactSlotDefinition* GetSlot(int slot) const { return _artifactConfig ? _artifactConfig->GetSlot(slot) : nullptr; }

    // In the set that the player plays with.
    std::vector<ArtifactDefinition*> EquippedArtifacts() const;
    ArtifactDefinition* GetEquippedInSlot(int slot) const;
    bool IsEquipped(const ArtifactDefinition& artifact) const;
    // Whether the slot is free and takes it, and it lies in no other one.
    bool CanEquipInSlot(const ArtifactDefinition& artifact, int slot) const;
    bool TryEquipToSlot(ArtifactDefinition& artifact, int slot);
    // In the first slot that takes it.
    bool TryEquip(ArtifactDefinition& artifact);
    // Whether there is a relic for it.
    bool CanEquipIntoSlot(int slot) const;
    bool HasEquippableSlot() const;
    void UnequipFromSlot(int slot);
    void Unequip(const ArtifactDefinition& artifact);
    // Those that the player may lay there, also in place of the one that is there.
    std::vector<ArtifactDefinition*> GetCandidatesForSlot(const ArtifactSlotDefinition* slot) const;

    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    void Load(SkinSystemSaveData& data) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

protected:
    void PlayModeEnded() override;
    bool AutoEquipDefaultSkin() const override { return false; }
    bool HasAdditionalNotifications() const override { return HasEquippableSlot(); }
    void RefreshNotifications() override;

private:
    const EquipmentSetDefinition* ActiveSet() const;
    void OnSlotsChanged();
    void ApplyModBehaviours();
    void ClearModBehaviours();

    Engine::Ref<ArtifactConfig> _artifactConfig;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _equipAvailableNotificationHolder;
    Engine::Ref<Equipment::EquipmentSetsManager> _equipmentSets;
    std::vector<Engine::Ref<ArtifactDefinition>> _activeBehaviours;
    bool _isLevelLoaded = false;
};

}  // namespace Entities::Skins
