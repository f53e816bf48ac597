#pragma once

#include "game/level/fight/run/IModBehaviour.h"
#include "game/meta/Fwd.h"
#include "game/meta/skins/GachaSkins.h"

// Relics are skins that the player puts into a few slots. Each equipment set has separate slots. The relics of the active set change the rules of
// battles.
namespace Entities::Skins {

using Equipment::EquipmentSetDefinition;
class ArtifactDefinition;

class ArtifactSlotDefinition : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSlotDefinition>& type);
    const std::vector<Engine::Ref<RarityDefinition>>& AllowedRarities() const { return _allowedRarities; }
    bool AllowsRarity(const RarityDefinition* rarity) const { return _allowedRarities.empty() || Engine::Holds(_allowedRarities, rarity); }
    const Orvo::Localization::EngineLocalizedString& AcceptedText() const { return _acceptedText; }

private:
    Orvo::Localization::EngineLocalizedString _acceptedText;      // tells the player which relics fit
    std::vector<Engine::Ref<RarityDefinition>> _allowedRarities;  // empty: all are allowed
};

class ArtifactConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ArtifactConfig>& type);
    int SlotCount() const { return static_cast<int>(_slots.size()); }
    const ArtifactSlotDefinition* GetSlot(int index) const { return index < 0 || index >= SlotCount() ? nullptr : _slots[index].Get(); }

private:
    std::vector<Engine::Ref<ArtifactSlotDefinition>> _slots;
};

// Describes an effect of a relic to the player. Only displayed, without an effect on battles.
struct VisualBonus {
    static void Describe(Engine::TypeBuilder<VisualBonus>& type);
    Orvo::VisualPresets::VisualPresetDefinedBundle Visual;
};

class ArtifactDefinition : public AGachaSkinDefinition, public Level::IModBehaviourDefinition {
public:
    static void Describe(Engine::TypeBuilder<ArtifactDefinition>& type);
    const std::string& UniqueID() const override { return AGachaSkinDefinition::UniqueID(); }
    std::string ModifierIdPrefix() const override { return "artifact"; }
    // Returns the special rule that the relic adds to battles. Returns null if the relic only has modifiers.
    const Level::IModBehaviourTemplate* BehaviourTemplate() const { return _behaviourTemplate.get(); }
    const std::vector<VisualBonus>& VisualBonuses() const { return _visualBonuses; }

    bool IsEquipped() const override;
    bool CanEquip() const override;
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
    int GetSlotOf(const EquipmentSetDefinition& set, const ArtifactDefinition& artifact) const;  // -1 if it isn't equipped
    // Empties the slot if artifact is null.
    void SetEquipped(const EquipmentSetDefinition& set, int slot, ArtifactDefinition* artifact);
    // Takes the relics out of slots that an update has removed, so that the player can use them in others.
    void LimitSlots(int count);

private:
    using Slots = std::map<int, Engine::Ref<ABaseSkinDefinition>>;
    const Slots& SlotsOf(const EquipmentSetDefinition& set) const;
    std::map<std::string, Slots> _equippedBySet;  // a relic that was removed from the game stays in the save, but counts as an empty slot
};

class ArtifactSkinModule : public ASkinModule<ArtifactDefinition, ArtifactModuleSaveData, AGachaSkinModule> {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSkinModule>& type);

    int SlotCount() const { return _artifactConfig ? _artifactConfig->SlotCount() : 0; }
    const ArtifactSlotDefinition* GetSlot(int slot) const { return _artifactConfig ? _artifactConfig->GetSlot(slot) : nullptr; }

    // These functions refer to the active equipment set.
    std::vector<ArtifactDefinition*> EquippedArtifacts() const;
    ArtifactDefinition* GetEquippedInSlot(int slot) const;
    bool IsEquipped(const ArtifactDefinition& artifact) const;
    // Returns true if the player owns the relic, it isn't in another slot, and the slot is empty and accepts it.
    bool CanEquipInSlot(const ArtifactDefinition& artifact, int slot) const;
    bool TryEquipToSlot(ArtifactDefinition& artifact, int slot);
    // Returns true if an empty slot accepts the relic.
    bool CanEquip(const ArtifactDefinition& artifact) const;
    // Puts the relic into the first empty slot that accepts it.
    bool TryEquip(ArtifactDefinition& artifact);
    // Returns true if the slot is empty and the player has an unequipped relic for it.
    bool CanEquipIntoSlot(int slot) const;
    bool HasEquippableSlot() const;
    void UnequipFromSlot(int slot);
    void Unequip(const ArtifactDefinition& artifact);
    // Returns the relics that the player can put into the slot, even if it isn't empty.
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
