#pragma once

#include "framework/stats/modifiers/IModifierProvider.h"
#include "framework/ui/Fwd.h"
#include "game/level/fight/run/IModBehaviour.h"
#include "game/meta/buildings/ABuildingModule.h"

namespace Entities::Buildings {

// A talent: a permanent improvement that a building unlocks and that the player can upgrade.
class ASkinTalentDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ASkinTalentDefinition>& type);
    const Orvo::VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }
    // Sets the numbers in the description of the talent.
    virtual void PopulateParams(Orvo::Localization::LocalizedString&, int level) const {}
    // Returns the highest level at which the talent has an effect.
    virtual int HighestLevel() const { return std::numeric_limits<int>::max(); }

private:
    Orvo::VisualPresets::VisualPresetBundle _visuals;
};

class ITalentWithModifier {
public:
    using Modifiers = IModifierOwnerModule::Modifiers;
    virtual ~ITalentWithModifier() = default;
    virtual Modifiers GetModifiersForLevel(int talentLevel, int buildingLevel) const = 0;
};

// Adds a modifier that grows with the level of the talent.
class ModifierTalentDefinition : public ASkinTalentDefinition, public ITalentWithModifier {
public:
    static void Describe(Engine::TypeBuilder<ModifierTalentDefinition>& type);
    Modifiers GetModifiersForLevel(int talentLevel, int buildingLevel) const override;
    void PopulateParams(Orvo::Localization::LocalizedString& text, int level) const override;

private:
    std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate> _modifier;
};

// Adds a rule to battles, with one template for each level of the talent.
class ModBehaviourTalentDefinition : public ASkinTalentDefinition, public Level::IModBehaviourDefinition {
public:
    static void Describe(Engine::TypeBuilder<ModBehaviourTalentDefinition>& type);
    const std::string& UniqueID() const override { return SavedDefinition::UniqueID(); }
    std::shared_ptr<Level::IModBehaviourInstance> GetModBehaviourInstance(int level);
    void PopulateParams(Orvo::Localization::LocalizedString& text, int level) const override;
    int HighestLevel() const override { return static_cast<int>(_modsPerLevel.size()); }

private:
    std::vector<std::shared_ptr<Level::IModBehaviourTemplate>> _modsPerLevel;
};

class BuildingTalentDefinitionTranslator
    : public Orvo::Saving::DefinitionsTranslator<ASkinTalentDefinition, BuildingTalentDefinitionTranslator, ModifierTalentDefinition> {};

struct TalentUnlockEntry {
    static void Describe(Engine::TypeBuilder<TalentUnlockEntry>& type);
    Engine::Ref<ASkinTalentDefinition> TalentDefinition;
    int UnlockAtLevel = 1;  // the level of the building that unlocks the talent
};

class TalentModuleData : public ABuildingDataModule {
public:
    static void Describe(Engine::TypeBuilder<TalentModuleData>& type);
    int GetLevel(const ASkinTalentDefinition& talent) const;  // returns 1 if no level is stored
    void SetLevel(const ASkinTalentDefinition& talent, int level);

private:
    std::map<std::string, int> _talentLevels;
};

// The talents of a building. Each is unlocked at a certain level of the building, and the player pays to upgrade it.
class TalentModule : public ABuildingModule,
                     public INotificationProviderModule,
                     public IModifierOwnerModule,
                     public Orvo::Modifiers::IModifierProvider {
public:
    static void Describe(Engine::TypeBuilder<TalentModule>& type);
    std::string UniqueID() const override { return "TalentModule"; }
    float DisplayOrder() const override { return 5; }
    ModuleTypes GetOptionalDependencies() const override;
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;

    const std::vector<TalentUnlockEntry>& TalentEntries() const { return _talents; }
    std::vector<ASkinTalentDefinition*> GetActiveTalents() const;
    int BuildingLevel() const;
    int MaxTalentLevel() const { return static_cast<int>(_upgradeCost.size()) + 1; }
    int GetTalentLevel(const ASkinTalentDefinition& talent) const { return _data ? std::min(_data->GetLevel(talent), MaxTalentLevel()) : 1; }
    // A trained talent stays unlocked, even if an update unlocks it at a higher level of the building.
    bool IsTrained(const ASkinTalentDefinition& talent) const { return GetTalentLevel(talent) > 1; }
    bool IsTalentMaxLevel(const ASkinTalentDefinition& talent) const { return GetTalentLevel(talent) >= MaxTalentLevel(); }
    std::optional<CurrencyAmount> TryGetUpgradeCost(const ASkinTalentDefinition& talent) const;
    bool HasEnoughForUpgrade(const ASkinTalentDefinition& talent) const;
    // Takes the price and raises the level by 1. Returns false and takes nothing if that isn't possible.
    bool TryUpgradeTalent(const ASkinTalentDefinition& talent);
    void SetTalentLevel(const ASkinTalentDefinition* talent, int level);

    Modifiers GetCurrentModifiers() override { return GetModifiersForLevel(EffectiveLevel()); }
    Modifiers GetNextLevelModifiers() override { return GetModifiersForLevel(EffectiveLevel() + 1); }
    Templates ModifierTemplates() const override;
    Engine::Signal<IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }
    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return NotificationDisplayMode::OnlyBuilding; }
    bool IsNotificationEnabled() const override { return _isNotificationEnabled; }
    Orvo::Utils::SafeSignal<> StateChanged;

private:
    struct ActiveRule {
        int Level = 0;
        std::shared_ptr<Level::IModBehaviourInstance> Instance;
    };
    int EffectiveLevel() const;  // 1 for a building without levels
    Modifiers GetModifiersForLevel(int buildingLevel);
    void OnLevelLoaded();
    void OnLevelUnloaded() { RemoveRules(_activeRules); }
    void RemoveRules(std::vector<ActiveRule> rules) const;
    void OnLevelChanged();
    void UpdateModifiers();
    void UpdateNotification();

    std::vector<TalentUnlockEntry> _talents;
    Prices _upgradeCost;  // for each upgrade; the first is from level 1 to 2
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;

    Engine::Ref<TalentModuleData> _data;
    std::vector<ActiveRule> _activeRules;
    Engine::Signal<IModifierProvider&> _modifiersUpdated;
    bool _isNotificationEnabled = false;
};

}  // namespace Entities::Buildings
