#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/run/IModBehaviour.h"
#include "game/level/fight/towers/TowerArms.h"
#include "game/level/fight/towers/TowerSkills.h"

namespace Entities::Level {

enum class TowerType { Offensive = 0, Defensive = 1 };

// The look and strength of a tower at one of its tiers. Two equal towers merge into one of the next tier.
struct TowerTierData {
    static void Describe(Engine::TypeBuilder<TowerTierData>& type);
    Engine::Ref<TowerController> Prefab;                    // template of the tower with its weapon
    Orvo::VisualPresets::VisualPresetDefinedBundle Visual;  // icon of this tier, and templates that show the tower outside of the battle
    Level::AttributeMultipliers AttributeMultipliers;       // factors of the tower's stats at this tier
};

// A kind of tower: its looks, tiers and stats, and how the player can upgrade it between levels. TowerSkills holds the skills that runs offer for it,
// and TowerArms creates the settings of its weapon.
class ATowerDefinition : public Orvo::Saving::SavedDefinition,
                         public IModBehaviourDefinition,
                         public Orvo::Attributes::IAttributeSetHolder,
                         public Orvo::Modifiers::IModifierProvider,
                         public TowerSkills,
                         public TowerArms {
public:
    static void Describe(Engine::TypeBuilder<ATowerDefinition>& type);
    const std::string& UniqueID() const override { return SavedDefinition::UniqueID(); }

    virtual Level::TowerType TowerType() const = 0;
    TowerCategoryDefinition* Category() const { return _category.Get(); }
    DamageTypeDefinition* DamageType() const { return _damageType.Get(); }
    Orvo::Audio::SoundEffectDefinition* SpawnSoundEffectOverride() const { return _spawnSoundEffectOverride.Get(); }
    const std::vector<Engine::Ref<Orvo::Utils::GlobalLayerMask>>& TargetLayerMasks() const { return _targetLayerMasks; }
    std::uint32_t TargetMask() const;  // all targetLayerMasks combined

    // Sets the saved progress of the tower, and the profile level that unlocks it. Called whenever the loadout is loaded. Before the first call, the
    // level of the tower isn't known.
    void Initialize(std::shared_ptr<TowerSaveData> saveData, std::optional<int> unlockProfileLevel);
    virtual bool IsUnlocked() const;
    // Returns the profile level that unlocks the tower, or nullopt if the tower is announced, but can't be unlocked yet.
    std::optional<int> UnlockProfileLevel() const { return _unlockProfileLevel; }
    // Returns the saved progress of the tower, or null if the loadout doesn't contain the tower.
    TowerSaveData* SaveData() const { return _saveData.get(); }
    int CurrentLoadoutLevel() const;
    int MaxLoadoutLevel() const { return _maxLoadoutLevel; }
    bool IsAtMaxLoadoutLevel() const { return CurrentLoadoutLevel() >= _maxLoadoutLevel; }
    int MaterialCount() const;
    const TowerUpgradePricingDefinition* UpgradePricing() const { return _upgradePricing.Get(); }
    // Returns the notification badge that is only for this tower, or null. If ExcludeFromSharedUpgradeNotification is true, the badge for all towers
    // doesn't count this tower.
    Orvo::NotificationIcons::GlobalNotificationHolder* UpgradeAvailableNotification() const { return _upgradeAvailableNotification.Get(); }
    bool ExcludeFromSharedUpgradeNotification() const { return _upgradeAvailableNotification && _excludeFromSharedUpgradeNotification; }

    int MaxTier() const { return _maxTier; }
    const TowerTierData* TryGetTierData(int tier) const;
    int TierCount() const { return static_cast<int>(_tierData.size()); }  // also counts tiers above MaxTier
    TowerController* GetPrefab(int tier, Orvo::VisualPresets::PrefabVisualID* visualID = nullptr) const;
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GetVisuals(int tier) const;
    std::shared_ptr<TowerInstance> CreateInstance(int tier = 1);

    // Returns the stats of the tower at this level. If level is nullopt, uses the player's current level of the tower.
    AttributeFields GetAttributes(std::optional<int> level = {}) const;
    std::vector<std::shared_ptr<IModBehaviourInstance>> GetModBehaviours(std::optional<int> level = {});
    // LoadoutLevelOverrides returns the upgrades of each level, as written by designers or generated from the upgrade track. GetOverridesForLevel
    // returns the sum of all upgrades up to a level.
    const std::vector<std::shared_ptr<TowerLevelOverrides>>& LoadoutLevelOverrides() const;
    const TowerLevelOverridesAggregated& GetOverridesForLevel(int level) const;
    const TowerUpgradeTrack* UpgradeTrack() const { return _upgradeTrack.get(); }
    const std::vector<Engine::Ref<AttributeDefinition>>& DisplayedAttributes() const { return _displayedAttributes; }

    const Orvo::Attributes::IAttributeSet& GetAttributeSet() const override { return _attributeSet; }
    std::optional<AttributeValue> TryGetAttributeValue(const AttributeDefinition& attribute, std::optional<int> level = {}) const override;
    using IAttributeSetHolder::TryGetAttributeValue;
    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }
    // Returns the bonuses that a placed tower grants at this level. All placed towers of one kind share them: when one is removed,
    // SharedBonusesLost tells the others to grant them again.
    Orvo::Modifiers::ModifierList GetLoadoutLevelModifiers(int level, Orvo::Modifiers::IModifierProvider* provider);
    Engine::Signal<>& SharedBonusesLost() { return _sharedBonusesLost; }

private:
    const ATowerDefinition& Tower() const final { return *this; }
    std::shared_ptr<Orvo::Modifiers::AModifierApplyConstraint> ConstraintFor(const Orvo::Modifiers::IModifierTemplate& bonus);

    Engine::Ref<TowerCategoryDefinition> _category;   // hero weapons or turrets; limits where the tower can be equipped
    Orvo::VisualPresets::VisualPresetBundle _visual;  // name, description and icon
    int _maxTier = 3;                                 // highest tier that merging reaches
    std::vector<TowerTierData> _tierData;             // by tier, from tier 1
    Orvo::Attributes::AttributeSet _attributeSet;     // stats of the weapon, such as damage and range, before the changes by tier, level and cards
    std::vector<Engine::Ref<AttributeDefinition>> _displayedAttributes;         // stats shown on the tower's card, in this order
    Engine::Ref<DamageTypeDefinition> _damageType;                              // compared with the weaknesses and resistances of enemies
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _spawnSoundEffectOverride;  // sound when the tower is built; if null, the usual sound
    // Layers of enemies that the weapon can hit, such as walking and flying.
    std::vector<Engine::Ref<Orvo::Utils::GlobalLayerMask>> _targetLayerMasks;
    int _maxLoadoutLevel = 20;                                   // highest level that the player can buy
    Engine::Ref<TowerUpgradePricingDefinition> _upgradePricing;  // price of each level
    // Notification badge that is only for this tower. It is shown while the player can upgrade the tower.
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _upgradeAvailableNotification;
    // If true and upgradeAvailableNotification is set, the badge for all towers doesn't count this tower.
    bool _excludeFromSharedUpgradeNotification = true;
    // Bonuses while the tower is placed on the field. They grow with its level, and apply to this kind of tower unless they have a constraint.
    std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>> _loadoutLeveledModifiers;
    std::vector<std::shared_ptr<TowerLevelOverrides>> _loadoutLevelOverrides;  // upgrades at single levels, written by hand
    std::shared_ptr<TowerUpgradeTrack> _upgradeTrack;  // upgrades of all levels as a list of steps; added to loadoutLevelOverrides
    mutable std::optional<std::vector<std::shared_ptr<TowerLevelOverrides>>> _generatedLevelOverrides;
    mutable int _generatedForMaxLevel = 0;
    // Cached sums of the upgrades up to each level.
    mutable std::map<int, std::shared_ptr<const TowerLevelOverridesAggregated>> _overridesForLevel;
    std::shared_ptr<TowerSaveData> _saveData;
    std::optional<int> _unlockProfileLevel;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&> _modifiersUpdated;
    Engine::Signal<> _sharedBonusesLost;
};

}  // namespace Entities::Level
