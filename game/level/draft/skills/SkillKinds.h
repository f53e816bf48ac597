#pragma once

#include "framework/core/Fwd.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

class GridController;
class TowerCategoryDefinition;

// An action that a skill executes once, when the player takes it.
class ISkillAction {
public:
    virtual ~ISkillAction() = default;
    virtual void Execute() = 0;
    virtual void PopulateParams(Orvo::Localization::LocalizedString& description) const {}
    virtual ASkillDefinition::Visuals GetVisuals() const = 0;
    virtual bool HasDisplayValue() const { return false; }
    virtual std::string GetFormattedDisplayValue() const { return ""; }
};

class HealSkillAction : public ISkillAction {
public:
    static void Describe(Engine::TypeBuilder<HealSkillAction>& type);
    void Execute() override;
    void PopulateParams(Orvo::Localization::LocalizedString& description) const override;
    ASkillDefinition::Visuals GetVisuals() const override { return {&_visual}; }
    bool HasDisplayValue() const override { return true; }
    std::string GetFormattedDisplayValue() const override;

private:
    float _healPercentage = 30;                                                        // percent of the maximum health
    Orvo::VisualPresets::VisualPresetDefinedBundle _visual;                            // the texts and icon of the action
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _numberFormatter;  // the format of the value on the icon
};

// A tower that a card may be for, and its weight in the draw.
struct TowerChanceEntry {
    ATowerDefinition* Tower;
    float Weight;
};
using TowerChances = std::vector<TowerChanceEntry>;

// Executes its action once, when the player takes it.
class InstantActionSkillDefinition : public ASkillDefinition {
public:
    static constexpr float WEIGHT_BASE = 1;
    static constexpr float WEIGHT_RECENTLY_GENERATED_IDENTICAL_SKILL_FACTOR = 0.5f;
    static void Describe(Engine::TypeBuilder<InstantActionSkillDefinition>& type);

    SkillDefinitionType Type() const override { return SkillDefinitionType::InstantAction; }
    std::optional<float> CanGenerate(const SkillGenerationContext& context, int columnIndex) const override;
    std::shared_ptr<ASkillInstance> GenerateSkillInstance(const SkillGenerationContext&, int) override { return TryGenerateSkillInstance(nullptr); }
    std::shared_ptr<ASkillInstance> TryGenerateSkillInstance(ATowerDefinition* tower) override;
    void PopulateParams(Orvo::Localization::LocalizedString& description, int level) const override;
    const std::vector<std::shared_ptr<ISkillAction>>& Actions() const { return _actions; }
    void ExecuteAction();

private:
    Engine::Ref<Orvo::Rewards::RarityDefinition> _rarity;  // the rarity of the card
    std::vector<std::shared_ptr<ISkillAction>> _actions;   // run when the player takes the card
};

// Grants bonuses for the rest of the run, and optionally adds a rule.
class PassiveModifierSkillDefinition : public ASkillDefinition {
public:
    static void Describe(Engine::TypeBuilder<PassiveModifierSkillDefinition>& type);

    SkillDefinitionType Type() const override { return SkillDefinitionType::PassiveModifier; }
    std::optional<float> CanGenerate(const SkillGenerationContext& context, int columnIndex) const override;
    std::shared_ptr<ASkillInstance> GenerateSkillInstance(const SkillGenerationContext& context, int columnIndex) override;
    std::shared_ptr<ASkillInstance> TryGenerateSkillInstance(ATowerDefinition* tower) override;
    void PopulateParams(Orvo::Localization::LocalizedString& description, int level) const override;
    // Returns the bonuses at the level. Each call creates new modifier objects.
    virtual Orvo::Modifiers::ModifierList GetModifiers(int level) const;
    virtual const ASkillInstance::Templates& GetModifierTemplates() const { return _modifiers; }
    const std::shared_ptr<IModBehaviourTemplate>& BehaviourTemplate() const { return _behaviourTemplate; }
    const std::vector<Engine::Ref<Orvo::Rewards::RarityDefinition>>& SupportedRarities() const { return _supportedRarities; }

protected:
    Orvo::Rewards::RarityDefinition* FirstRarity() const { return _supportedRarities.empty() ? nullptr : _supportedRarities.front().Get(); }
    // The rarities that the card can have. The number of the card's rarity is used as the level of its modifiers.
    std::vector<Engine::Ref<Orvo::Rewards::RarityDefinition>> _supportedRarities;

private:
    std::shared_ptr<IModBehaviourTemplate> _behaviourTemplate;  // the rule that the skill adds; optional
    ASkillInstance::Templates _modifiers;                       // the bonuses that the skill grants
};

// Grants bonuses to all towers of one kind.
class UpgradeTowerSkillDefinition : public PassiveModifierSkillDefinition {
public:
    static constexpr float WEIGHT_BASE = 1;
    static constexpr float WEIGHT_RECENTLY_GENERATED_IDENTICAL_SKILL_FACTOR = 0.01f;
    static constexpr float WEIGHT_RECENTLY_GENERATED_UPGRADE_FOR_SAME_TOWER_FACTOR = 1 / 3.f;
    static void Describe(Engine::TypeBuilder<UpgradeTowerSkillDefinition>& type);

    SkillDefinitionType Type() const override { return SkillDefinitionType::UpgradeTower; }
    bool IsUnique() const override { return false; }
    std::optional<float> CanGenerate(const SkillGenerationContext& context, int columnIndex) const override;
    std::shared_ptr<ASkillInstance> GenerateSkillInstance(const SkillGenerationContext& context, int columnIndex) override;
    std::shared_ptr<ASkillInstance> TryGenerateSkillInstance(ATowerDefinition* tower) override;
    void AddSupportedTower(const ATowerDefinition& tower) override { _supportedTowers.insert(&tower); }
    bool IsSupportedBy(const ATowerDefinition& tower) const override { return _supportedTowers.contains(&tower); }
    int IncreasesTowerTierTo() const { return _increasesTowerTierTo; }

protected:
    void PlayModeStarted() override { _supportedTowers.clear(); }

private:
    TowerChances GetUpgradableTowers(const SkillGenerationContext& context, int columnIndex) const;
    bool IsOutgrownBy(const ATowerDefinition& tower, const GridController& grid) const;
    // Returns how many times the list contains this skill for the tower. A card of a higher rarity can count several times, as defined in its
    // RarityDefinition.
    int CountIdenticalInstances(const SkillInstances& skills, const ATowerDefinition& tower) const;
    // Returns the rarities that a card for this tower can have now.
    std::vector<Orvo::Rewards::RarityDefinition*> GetPossibleRarities(const SkillGenerationContext& context, const ATowerDefinition& tower) const;

    int _increasesTowerTierTo = 0;  // raises the tower to this tier; 0 for no change
    std::set<const ATowerDefinition*> _supportedTowers;
};

// Adds a tower that isn't on the grid yet.
class SpawnNewTowerSkillDefinition : public ASkillDefinition {
public:
    static constexpr float WEIGHT_BASE = 1;
    static constexpr float WEIGHT_RECENTLY_GENERATED_FACTOR = 0.01f;
    static void Describe(Engine::TypeBuilder<SpawnNewTowerSkillDefinition>& type);

    SkillDefinitionType Type() const override { return SkillDefinitionType::SpawnNewTower; }
    bool IsUnique() const override { return false; }
    std::optional<float> CanGenerate(const SkillGenerationContext& context, int columnIndex) const override;
    std::shared_ptr<ASkillInstance> GenerateSkillInstance(const SkillGenerationContext& context, int columnIndex) override;
    std::shared_ptr<ASkillInstance> TryGenerateSkillInstance(ATowerDefinition* tower) override;

private:
    TowerChances GetAvailableTowers(const SkillGenerationContext& context) const;

    Engine::Ref<Orvo::Rewards::RarityDefinition> _rarity;                               // the rarity of the card
    std::optional<std::vector<Engine::Ref<TowerCategoryDefinition>>> _towerCategories;  // only adds towers of these categories; all towers if not set
};

class PassiveModifierSkillInstance : public ASkillInstance, public IModBehaviourDefinition, public ISkillInstanceWithModBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PassiveModifierSkillInstance>& type);
    PassiveModifierSkillInstance() = default;
    PassiveModifierSkillInstance(ASkillDefinition* definition, Orvo::Rewards::RarityDefinition* rarity) : ASkillInstance(definition, rarity) {}

    // Differs for each instance, so that a skill that is taken twice adds two rules.
    const std::string& UniqueID() const override { return _uniqueID; }
    IModBehaviourInstance* ModBehaviourInstance() const override { return _modBehaviour.get(); }
    const IModBehaviourTemplate* ModBehaviourTemplate() const override;

    Level::SkillVariant SkillVariant() const override;
    Orvo::Modifiers::ModifierList GetModifiers() const override;
    const Templates& GetModifierTemplates() const override;
    void Initialize(int instanceID) override;
    void Terminate() override;

protected:
    PassiveModifierSkillDefinition* PassiveDefinition() const;
    virtual std::shared_ptr<IModBehaviourInstance> GenerateModBehaviourInstance();

private:
    std::string _uniqueID;
    std::shared_ptr<IModBehaviourInstance> _modBehaviour;
};

class UpgradeTowerSkillInstance : public PassiveModifierSkillInstance {
public:
    static void Describe(Engine::TypeBuilder<UpgradeTowerSkillInstance>& type);
    UpgradeTowerSkillInstance() = default;
    UpgradeTowerSkillInstance(ASkillDefinition* definition, Orvo::Rewards::RarityDefinition* rarity, ATowerDefinition* tower)
        : PassiveModifierSkillInstance(definition, rarity), _tower(tower) {}

    ATowerDefinition* Tower() const override { return _tower.Get(); }
    Level::SkillVariant SkillVariant() const override;
    Orvo::Modifiers::ModifierList GetModifiers() const override;
    ASkillDefinition::Visuals GetVisuals() const override;
    void Initialize(int instanceID) override;
    void Terminate() override;
    // Applies the card to a tower on the grid. The tower may have been placed after the card was taken.
    void ApplyTo(TowerInstance& tower) const;
    bool IsCompatible(const ASkillInstance& other) const override { return ASkillInstance::IsCompatible(other) && other.Tower() == Tower(); }
    bool IsValid() const override { return ASkillInstance::IsValid() && _tower && _tower->IsValid(); }

protected:
    std::shared_ptr<IModBehaviourInstance> GenerateModBehaviourInstance() override;

private:
    // Returns a copy of the list, because changing a tower may replace it on the grid.
    std::vector<std::shared_ptr<TowerInstance>> TowersOnGrid() const;

    Engine::Ref<ATowerDefinition> _tower;
    mutable std::optional<Orvo::Modifiers::ModifierList> _modifiers;
};

class SkillDefinitionsTranslator
    : public Orvo::Saving::DefinitionsTranslator<ASkillDefinition, SkillDefinitionsTranslator, PassiveModifierSkillDefinition> {};

// The data of the window that announces a new skill of a tower.
struct SkillTierUnlockedWindowContext {
    Engine::Ref<ASkillDefinition> SkillDefinition;
    Engine::Ref<ATowerDefinition> TowerDefinition;
};

}  // namespace Entities::Level
