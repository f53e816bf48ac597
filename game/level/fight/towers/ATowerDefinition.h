#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/run/IModBehaviourDefinition.h"
#include "game/level/fight/towers/TowerArms.h"
#include "game/level/fight/towers/TowerSkills.h"

namespace Orvo::Audio {
class SoundEffectDefinition;
}
namespace Orvo::Modifiers {
class AModifierApplyConstraint;
class ILevelableModifierTemplate;
class IModifierTemplate;
}  // namespace Orvo::Modifiers
namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}
namespace Orvo::Utils {
class GlobalLayerMask;
}
namespace Orvo::VisualPresets {
class PrefabVisualID;
}

namespace Entities::Level {

class DamageTypeDefinition;
class IModBehaviourInstance;
class TowerCategoryDefinition;
class TowerController;
class TowerInstance;
class TowerLevelOverrides;
class TowerSaveData;
class TowerUpgradePricingDefinition;
struct TowerLevelOverridesAggregated;
class TowerUpgradeTrack;

enum class TowerType { Offensive = 0, Defensive = 1 };

// How a tower stands on the field at one of its tiers.
struct TowerTierData {
    static void Describe(Engine::TypeBuilder<TowerTierData>& type);
    Engine::Ref<TowerController> Prefab;
    Orvo::VisualPresets::VisualPresetDefinedBundle Visual;
    Level::AttributeMultipliers AttributeMultipliers;
};

// One kind of tower: its looks, tiers and stats, and what the player can make of it between levels. TowerSkills.h has what runs offer for it,
// TowerArms.h its weapon.
class ATowerDefinition : public Orvo::Saving::SavedDefinition,
                         public IModBehaviourDefinition,
                         public Orvo::Attributes::IAttributeSetHolder,
                         public Orvo::Modifiers::IModifierProvider,
                         public TowerSkills,
                         public TowerArms {
public:
    static void Describe(Engine::TypeBuilder<ATowerDefinition>& type);
    ATowerDefinition();
    ~ATowerDefinition() override;
    const std::string& UniqueID() const override { return SavedDefinition::UniqueID(); }

    virtual Level::TowerType TowerType() const = 0;
    TowerCategoryDefinition* Category() const { return _category.Get(); }
    DamageTypeDefinition* DamageType() const { return _damageType.Get(); }
    Orvo::Audio::SoundEffectDefinition* SpawnSoundEffectOverride() const { return _spawnSoundEffectOverride.Get(); }
    const std::vector<Engine::Ref<Orvo::Utils::GlobalLayerMask>>& TargetLayerMasks() const { return _targetLayerMasks; }
    std::uint32_t TargetMask() const;  // all of them joined

    // Comes with each load of the loadout, before anyone asks for levels.
    void Initialize(std::shared_ptr<TowerSaveData> saveData, std::optional<int> unlockProfileLevel);
    virtual bool IsUnlocked() const;
    // None for one that is still to come.
    std::optional<int> UnlockProfileLevel() const { return _unlockProfileLevel; }
    // None for a tower that the loadout doesn't know.
    TowerSaveData* SaveData() const { return _saveData.get(); }
    int CurrentLoadoutLevel() const;
    int MaxLoadoutLevel() const { return _maxLoadoutLevel; }
    bool IsAtMaxLoadoutLevel() const { return CurrentLoadoutLevel() >= _maxLoadoutLevel; }
    int MaterialCount() const;
    const TowerUpgradePricingDefinition* UpgradePricing() const { return _upgradePricing.Get(); }
    // A badge of its own, which may take the place of its share in that of all towers.
    Orvo::NotificationIcons::GlobalNotificationHolder* UpgradeAvailableNotification() const { return _upgradeAvailableNotification.Get(); }
    bool ExcludeFromSharedUpgradeNotification() const { return _upgradeAvailableNotification && _excludeFromSharedUpgradeNotification; }

    int MaxTier() const { return _maxTier; }
    const TowerTierData* TryGetTierData(int tier) const;
    TowerController* GetPrefab(int tier, Orvo::VisualPresets::PrefabVisualID* visualID = nullptr) const;
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GetVisuals(int tier) const;
    std::shared_ptr<TowerInstance> CreateInstance(int tier = 1);

    // Without a level, the current one.
    AttributeFields GetAttributes(std::optional<int> level = {}) const;
    std::vector<std::shared_ptr<IModBehaviourInstance>> GetModBehaviours(std::optional<int> level = {});
    // Authored and generated ones, and what all up to a level come to.
    const std::vector<std::shared_ptr<TowerLevelOverrides>>& LoadoutLevelOverrides() const;
    const TowerLevelOverridesAggregated& GetOverridesForLevel(int level) const;
    const TowerUpgradeTrack* UpgradeTrack() const { return _upgradeTrack.get(); }
    const std::vector<Engine::Ref<AttributeDefinition>>& DisplayedAttributes() const { return _displayedAttributes; }

    const Orvo::Attributes::IAttributeSet& GetAttributeSet() const override { return _attributeSet; }
    std::optional<AttributeValue> TryGetAttributeValue(const AttributeDefinition& attribute, std::optional<int> level = {}) const override;
    using IAttributeSetHolder::TryGetAttributeValue;
    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }
    // What a placed tower brings by its level. All of a kind bring the same, which goes from the others with each that leaves.
    Orvo::Modifiers::ModifierList GetLoadoutLevelModifiers(int level, Orvo::Modifiers::IModifierProvider* provider);
    Engine::Signal<>& SharedBonusesLost() { return _sharedBonusesLost; }

private:
    const ATowerDefinition& Tower() const final { return *this; }
    std::shared_ptr<Orvo::Modifiers::AModifierApplyConstraint> ConstraintFor(const Orvo::Modifiers::IModifierTemplate& bonus);

    Engine::Ref<TowerCategoryDefinition> _category;
    Orvo::VisualPresets::VisualPresetBundle _visual;
    int _maxTier = 3;
    std::vector<TowerTierData> _tierData;
    Orvo::Attributes::AttributeSet _attributeSet;
    std::vector<Engine::Ref<AttributeDefinition>> _displayedAttributes;
    Engine::Ref<DamageTypeDefinition> _damageType;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _spawnSoundEffectOverride;
    std::vector<Engine::Ref<Orvo::Utils::GlobalLayerMask>> _targetLayerMasks;
    int _maxLoadoutLevel = 20;
    Engine::Ref<TowerUpgradePricingDefinition> _upgradePricing;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _upgradeAvailableNotification;
    bool _excludeFromSharedUpgradeNotification = true;
    std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>> _loadoutLeveledModifiers;
    std::vector<std::shared_ptr<TowerLevelOverrides>> _loadoutLevelOverrides;
    std::shared_ptr<TowerUpgradeTrack> _upgradeTrack;
    mutable std::optional<std::vector<std::shared_ptr<TowerLevelOverrides>>> _generatedLevelOverrides;
    mutable int _generatedForMaxLevel = 0;
    // Merged when first asked for.
    mutable std::map<int, std::shared_ptr<const TowerLevelOverridesAggregated>> _overridesForLevel;
    std::shared_ptr<TowerSaveData> _saveData;
    std::optional<int> _unlockProfileLevel;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&> _modifiersUpdated;
    Engine::Signal<> _sharedBonusesLost;
};

}  // namespace Entities::Level
