/*
 * Answers what a tower is at a given tier and loadout level by combining designer data, the
 * player's save and the bonuses of the levels reached. Initialize attaches the save and registers
 * the tower with its skills, its category and the modifier manager. Level queries go through
 * GetOverridesForLevel, which merges the entries up to that level and caches the result;
 * attributes, behaviours and current modifiers are all read from that merge. Tiers select prefabs
 * and visuals and are independent of loadout levels. The descriptions at the end bind the fields
 * to their data and save keys.
 */
#include "game/level/fight/towers/ATowerDefinition.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/core/scene/GlobalLayerMask.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/stats/modifiers/NumberedID.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/towers/ILevelableProfileManager.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/TowerFilters.h"
#include "game/level/fight/towers/progression/TowerUpgradePricing.h"
#include "game/level/fight/towers/progression/TowerUpgradeTrack.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// Drops everything derived from earlier data, so references obtained from GetOverridesForLevel
// must not be kept across this call. The save is set before the tower registers as a provider,
// because its current modifiers depend on the saved level.
void ATowerDefinition::Initialize(std::shared_ptr<TowerSaveData> saveData, std::optional<int> unlockProfileLevel) {
    _generatedLevelOverrides.reset();
    _overridesForLevel.clear();
    ClearConfigs();
    _saveData = std::move(saveData);
    _unlockProfileLevel = unlockProfileLevel;
    for (ASkillDefinition* skill : AllUpgradeSkills()) skill->AddSupportedTower(*this);
    if (_category) _category->AddTower(*this);
    if (auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>()) modifiers->AddProvider(this);
}

int ATowerDefinition::MaterialCount() const { return _saveData ? _saveData->MaterialCount() : 0; }

// The player keeps an improved tower, even if an update moves it to a later profile level.
bool ATowerDefinition::IsUnlocked() const {
    // Without an unlock level the tower stays locked, even if it was improved. With one, a value
    // of 1 or less or a loadout level above 1 unlocks it at once. Otherwise the profile decides,
    // and without a profile service the tower is locked.
    if (!_unlockProfileLevel || *_unlockProfileLevel <= 1 || CurrentLoadoutLevel() > 1) return _unlockProfileLevel.has_value();
    auto* profile = AGame::Service<ILevelableProfileManager>();
    return profile && profile->Level() >= *_unlockProfileLevel;
}

std::uint32_t ATowerDefinition::TargetMask() const {
    std::uint32_t mask = 0;
    // Empty entries add no layers, so a tower without any masks targets nothing.
    for (const auto& layers : _targetLayerMasks) mask |= layers ? layers->Mask() : 0;
    return mask;
}

const TowerTierData* ATowerDefinition::TryGetTierData(int tier) const {
    // Tiers count from 1, and the smaller of the two limits applies: with a _maxTier of 5 but two
    // entries, tier 3 gives null. The pointer refers into _tierData and is valid only while that
    // list is unchanged.
    return tier >= 1 && tier <= std::min(_maxTier, static_cast<int>(_tierData.size())) ? &_tierData[tier - 1] : nullptr;
}

// Prefers the prefab of the requested visual. If the visual is unknown, empty or lacks a
// TowerController, the tier's ordinary prefab is used. The result is null if the tier has no data
// or no prefab.
TowerController* ATowerDefinition::GetPrefab(int tier, Orvo::VisualPresets::PrefabVisualID* visualID) const {
    const TowerTierData* data = TryGetTierData(tier);
    if (!data) return nullptr;
    auto* prefabs = visualID ? data->Visual.TryGetPreset<Orvo::VisualPresets::PrefabVisualPreset>() : nullptr;
    const auto* object = prefabs ? prefabs->Find(visualID) : nullptr;
    TowerController* visualPrefab = object && *object ? (*object)->GetComponent<TowerController>() : nullptr;
    return visualPrefab ? visualPrefab : data->Prefab.Get();
}

std::vector<const Orvo::VisualPresets::VisualPresetBundle*> ATowerDefinition::GetVisuals(int tier) const {
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> visuals{&_visual};
    if (_damageType) visuals.push_back(&_damageType->Visual());
    const TowerTierData* data = TryGetTierData(tier);
    // A tier out of range shows the look of the highest tier. If that has no data either, the list
    // has no tier visual.
    if (!data) data = TryGetTierData(_maxTier);
    if (data) visuals.push_back(&data->Visual);
    return visuals;
}

std::shared_ptr<TowerInstance> ATowerDefinition::CreateInstance(int tier) { return std::make_shared<TowerInstance>(this, tier); }

int ATowerDefinition::CurrentLoadoutLevel() const {
    // Without a save the level is 1. The inner max keeps the upper bound from falling below the
    // lower one, for which std::clamp is undefined. A saved level of 12 with a maximum of 10
    // counts as 10.
    return std::clamp(_saveData ? _saveData->CurrentLoadoutLevel() : 1, 1, std::max(_maxLoadoutLevel, 1));
}

const std::vector<std::shared_ptr<TowerLevelOverrides>>& ATowerDefinition::LoadoutLevelOverrides() const {
    if (!_upgradeTrack || _upgradeTrack->IsEmpty()) return _loadoutLevelOverrides;
    // Rebuilds the list when the maximum level has changed, because the track generates its
    // entries for that maximum. The merged results were made from the old list, so they are
    // cleared as well.
    if (!_generatedLevelOverrides || _generatedForMaxLevel != _maxLoadoutLevel) {
        _generatedForMaxLevel = _maxLoadoutLevel;
        _overridesForLevel.clear();
        _generatedLevelOverrides = _loadoutLevelOverrides;
        std::ranges::move(_upgradeTrack->Generate(_attributeSet.Attributes(), _maxLoadoutLevel), std::back_inserter(*_generatedLevelOverrides));
        // The stable sort keeps the entries of the designers before generated ones of the same
        // level, so the generated ones are applied after them.
        std::ranges::stable_sort(*_generatedLevelOverrides, {}, [](const auto& overrides) { return overrides->Level; });
    }
    return *_generatedLevelOverrides;
}

const TowerLevelOverridesAggregated& ATowerDefinition::GetOverridesForLevel(int level) const {
    // Must come before the cache lookup: this call may clear _overridesForLevel, which would leave
    // the reference below dangling.
    const auto& levelOverrides = LoadoutLevelOverrides();
    std::shared_ptr<const TowerLevelOverridesAggregated>& cachedOverrides = _overridesForLevel[level];
    if (cachedOverrides) return *cachedOverrides;
    std::vector<const TowerLevelOverrides*> reachedLevels;
    for (const auto& overrides : levelOverrides) {
        if (overrides->Level <= level) reachedLevels.push_back(overrides.get());
    }
    // The list is sorted only if a track generated part of it. With entries for levels 5, 1 and 3,
    // a query for level 4 applies 1 and then 3.
    std::ranges::stable_sort(reachedLevels, {}, &TowerLevelOverrides::Level);
    auto mergedOverrides = std::make_shared<TowerLevelOverridesAggregated>();
    for (const TowerLevelOverrides* overrides : reachedLevels) mergedOverrides->Apply(*overrides);
    cachedOverrides = std::move(mergedOverrides);
    return *cachedOverrides;
}

AttributeFields ATowerDefinition::GetAttributes(std::optional<int> level) const {
    AttributeFields fields;
    // A field with an already listed definition takes the place of the old one, so overrides win
    // without changing the order. Fields without a definition are skipped. The result shares the
    // field objects with this definition instead of copying them.
    auto addOrReplace = [&](const std::shared_ptr<IAttributeField>& field) {
        if (!field || !field->Definition()) return;
        auto same = std::ranges::find(fields, field->Definition(), [](const auto& candidate) { return candidate->Definition(); });
        if (same == fields.end()) fields.push_back(field);
        else *same = field;
    };
    std::ranges::for_each(_attributeSet.Attributes(), addOrReplace);
    std::ranges::for_each(GetOverridesForLevel(level.value_or(CurrentLoadoutLevel())).AttributeOverrides, addOrReplace);
    return fields;
}

std::optional<AttributeValue> ATowerDefinition::TryGetAttributeValue(const AttributeDefinition& attribute, std::optional<int> level) const {
    int wantedLevel = level.value_or(CurrentLoadoutLevel());
    // Levels outside 1 to _maxLoadoutLevel have no value here, whereas GetAttributes accepts any
    // level.
    if (wantedLevel < 1 || wantedLevel > _maxLoadoutLevel) return std::nullopt;
    const AttributeFields& overrides = GetOverridesForLevel(wantedLevel).AttributeOverrides;
    auto field = std::ranges::find(overrides, &attribute, [](const auto& candidate) { return candidate->Definition(); });
    // An override wins over the base set, and both are evaluated at the wanted level.
    return field != overrides.end() ? (*field)->GetValue(wantedLevel) : _attributeSet.TryGetAttributeValue(attribute, wantedLevel);
}

std::vector<std::shared_ptr<IModBehaviourInstance>> ATowerDefinition::GetModBehaviours(std::optional<int> level) {
    std::vector<std::shared_ptr<IModBehaviourInstance>> behaviours;
    // All the instances share this one filter, which lists only this tower, so a change to it
    // would affect every behaviour returned.
    auto filter = std::make_shared<TowerDefinitionFilter>();
    filter->Definitions.emplace_back(this);
    for (const auto& behaviour : GetOverridesForLevel(level.value_or(CurrentLoadoutLevel())).BehaviourOverrides) {
        behaviours.push_back(behaviour->GenerateInstance(*this, filter));
    }
    return behaviours;
}

Orvo::Modifiers::ModifierList ATowerDefinition::GetCurrentModifiers() {
    Orvo::Modifiers::ModifierList modifiers;
    for (const auto& bonus : GetOverridesForLevel(CurrentLoadoutLevel()).ModifierOverrides) {
        // The list size numbers the bonuses. The prefix keeps these IDs apart from those of
        // GetLoadoutLevelModifiers, which also start from UniqueID.
        std::string id = Orvo::Modifiers::NumberedID("Tower_" + UniqueID(), modifiers.size());
        modifiers.push_back(bonus->GetModifier(std::move(id), ConstraintFor(*bonus), this));
    }
    return modifiers;
}

Orvo::Modifiers::ModifierList ATowerDefinition::GetLoadoutLevelModifiers(int level, Orvo::Modifiers::IModifierProvider* provider) {
    Orvo::Modifiers::ModifierList modifiers;
    for (const auto& bonus : _loadoutLeveledModifiers) {
        // An empty entry uses up no number, because the ID counts only the modifiers already
        // added.
        if (!bonus) continue;
        std::string id = Orvo::Modifiers::NumberedID(UniqueID(), modifiers.size());
        modifiers.push_back(bonus->GetModifier(std::move(id), level, ConstraintFor(*bonus), provider));
    }
    return modifiers;
}

// Limits a bonus of the tower to this tower, unless the bonus has a constraint of its own.
Orvo::Modifiers::ConstraintPtr ATowerDefinition::ConstraintFor(const Orvo::Modifiers::IModifierTemplate& bonus) {
    return bonus.Constraint() ? bonus.Constraint() : std::make_shared<SpecificPlayerTowerModifierConstraint>(this);
}

void TowerTierData::Describe(Engine::TypeBuilder<TowerTierData>& type) {
    type.Fields<&TowerTierData::Prefab, &TowerTierData::Visual, &TowerTierData::AttributeMultipliers>();
}

void ATowerDefinition::Describe(Engine::TypeBuilder<ATowerDefinition>& type) {
    using Self = ATowerDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_category, &Self::_visual, &Self::_maxTier, &Self::_tierData, &Self::_attributeSet, &Self::_attributeScopes,
                &Self::_displayedAttributes, &Self::_damageType, &Self::_spawnSoundEffectOverride, &Self::_targetLayerMasks>();
    type.Field<&Self::_maxLoadoutLevel>().FormerName("maxLevel").AtLeast(1);
    type.Fields<&Self::_upgradePricing, &Self::_upgradeAvailableNotification, &Self::_excludeFromSharedUpgradeNotification,
                &Self::_loadoutLeveledModifiers>();
    type.Field<&Self::_loadoutLevelOverrides>().FormerName("levelOverrides");
    type.Field<&Self::_upgradeTrack>();
    type.Field<&Self::_defaultUpgradeSkills>().FormerName("upgradeSkills");
    type.Field<&Self::_skillTiers>().FormerName("specialSkillUnlockTiers");
    type.Saved<&Self::_attributeSet>();
    type.Saved<&Self::_attributeScopes>().Replace();
    type.Saved<&Self::_upgradePricing>();
    // Saved data can thus change the maximum level, which LoadoutLevelOverrides notices by
    // comparing it with the level it generated for.
    type.Saved("maxLevel", &Self::_maxLoadoutLevel);
    type.Saved<&Self::_defaultUpgradeSkills>();
}

// The keys are spelled out and differ from the field names, so a field can be renamed without
// losing saves, but a key cannot. The level has only a lower limit here; CurrentLoadoutLevel
// applies the upper one.
void TowerSaveData::Describe(Engine::TypeBuilder<TowerSaveData>& type) {
    type.Saved("MaterialCount", &TowerSaveData::_materialCount).AtLeast(0);
    type.Saved("CurrentLevel", &TowerSaveData::_currentLoadoutLevel).AtLeast(1);
    type.Saved("MaxSeenStage", &TowerSaveData::_maxSeenStage).AtLeast(0);
    type.Saved("IsNew", &TowerSaveData::_isNew);
}

}  // namespace Entities::Level
