#pragma once

#include "game/level/fight/towers/progression/TowerLevelOverrides.h"

namespace Entities::Level {

class TowerUpgradeStepPreset;

// What the levels of a tower bring, written as a list in place of one record for each level.
class ATowerUpgradeTrackEntry : public Engine::DataSheet {
public:
    virtual int StepCount() const = 0;
    virtual TowerUpgradeStepPreset* GetStep(int index) = 0;
};

// Raises an attribute by a part of its base value, or by an amount.
struct TowerAttributeUpgrade {
    enum class UpgradeMode { PercentOfBase = 0, Flat = 1 };
    static void Describe(Engine::TypeBuilder<TowerAttributeUpgrade>& type);
    Engine::Ref<AttributeDefinition> Attribute;
    UpgradeMode Mode = UpgradeMode::PercentOfBase;
    float Value = 0;
};

// All raises up to a level. Parts are of the base value, so they never build upon each other.
class TowerAttributeUpgradeTotals {
public:
    void Add(const TowerAttributeUpgrade& upgrade);
    bool HasAny() const { return !_totals.empty(); }
    AttributeFields CreateFields(const AttributeFields& baseAttributes, int level) const;

private:
    struct Total {
        AttributeDefinition* attribute;
        double percent = 0;
        double flat = 0;
    };
    std::vector<Total> _totals;
};

class TowerUpgradeStepPreset : public ATowerUpgradeTrackEntry {
public:
    enum class BonusType { Attributes = 0, SkillUnlock = 1, SkillReplacement = 2 };
    static void Describe(Engine::TypeBuilder<TowerUpgradeStepPreset>& type);
    int StepCount() const override { return 1; }
    TowerUpgradeStepPreset* GetStep(int) override { return this; }

    // None for a step that names no skill.
    std::shared_ptr<TowerLevelOverrides> Build(int level, TowerAttributeUpgradeTotals& totals) const;
    // Its texts name the attribute and the bonus.
    Orvo::VisualPresets::VisualPresetDefinedBundle GetVisual() const { return GetVisual(GetBonusText()); }
    // The same with what a tower has more than at the level before.
    Orvo::VisualPresets::VisualPresetDefinedBundle GetVisualFor(const Orvo::Attributes::IAttributeSetHolder& tower, int level) const;
    std::string GetBonusText() const;  // "+10%"; empty where there is none

    BonusType Bonus = BonusType::Attributes;
    std::vector<TowerAttributeUpgrade> AttributeUpgrades;
    Engine::Ref<ASkillDefinition> UnlockedSkill;
    Engine::Ref<ASkillDefinition> OriginalSkill;
    Engine::Ref<ASkillDefinition> NewSkill;

private:
    Orvo::VisualPresets::VisualPresetDefinedBundle GetVisual(const std::string& bonus) const;
    const TowerAttributeUpgrade* FirstUpgrade() const;

    std::string _attributeParamName = "ATTRIBUTE";
    std::string _bonusParamName = "BONUS";
    Engine::Ref<Orvo::VisualPresets::ABaseVisualID> _attributeNameVisualID;
    Engine::Ref<Orvo::VisualPresets::ABaseVisualID> _attributeIconVisualID;
    Orvo::VisualPresets::VisualPresetDefinedBundle _visual;
};

// Steps that several tracks use.
class TowerUpgradeStepGroup : public ATowerUpgradeTrackEntry {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeStepGroup>& type);
    int StepCount() const override { return static_cast<int>(_steps.size()); }
    TowerUpgradeStepPreset* GetStep(int index) override { return _steps[index].Get(); }

private:
    std::vector<Engine::Ref<TowerUpgradeStepPreset>> _steps;
};

// The steps of a tower, one for each level from the start level on. Behind the last, some may go round for ever.
class TowerUpgradeTrack {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrack>& type);
    int StartLevel() const { return _startLevel; }
    bool IsEmpty() const { return _entries.empty() && _repeatingEntries.empty(); }
    const TowerUpgradeStepPreset* GetStepForLevel(int level) const;
    // From the first raise on, every level's record has the sum of all raises up to it.
    std::vector<std::shared_ptr<TowerLevelOverrides>> Generate(const AttributeFields& baseAttributes, int maxLevel) const;

private:
    using Entries = std::vector<Engine::Ref<ATowerUpgradeTrackEntry>>;
    static int CountSteps(const Entries& entries);
    static const TowerUpgradeStepPreset* StepAt(const Entries& entries, int index);

    int _startLevel = 2;
    Entries _entries;
    Entries _repeatingEntries;
};

}  // namespace Entities::Level
