#pragma once

#include "game/level/fight/towers/progression/TowerLevelOverrides.h"

namespace Entities::Level {

class TowerUpgradeStepPreset;

// An entry in the list of upgrades by which designers describe the levels of a tower. It holds one or more steps, each for one level.
class ATowerUpgradeTrackEntry : public Engine::DataSheet {
public:
    virtual int StepCount() const = 0;
    virtual TowerUpgradeStepPreset* GetStep(int index) = 0;
};

// Raises a stat by a percentage of its base value, or by a fixed amount.
struct TowerAttributeUpgrade {
    enum class UpgradeMode { PercentOfBase = 0, Flat = 1 };
    static void Describe(Engine::TypeBuilder<TowerAttributeUpgrade>& type);
    Engine::Ref<AttributeDefinition> Attribute;
    UpgradeMode Mode = UpgradeMode::PercentOfBase;
    float Value = 0;  // 10 adds 10% in the mode PercentOfBase
};

// The sum of all raises up to a level. Percentages always refer to the base value, so they add up and don't multiply.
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

// The upgrade of one level: better stats, a new skill, or a better version of a skill.
class TowerUpgradeStepPreset : public ATowerUpgradeTrackEntry {
public:
    enum class BonusType { Attributes = 0, SkillUnlock = 1, SkillReplacement = 2 };
    static void Describe(Engine::TypeBuilder<TowerUpgradeStepPreset>& type);
    int StepCount() const override { return 1; }
    TowerUpgradeStepPreset* GetStep(int) override { return this; }

    // Creates the upgrade for this level. Raised stats are added to totals. Returns null if the step should unlock or replace a skill, but the skill
    // is missing.
    std::shared_ptr<TowerLevelOverrides> Build(int level, TowerAttributeUpgradeTotals& totals) const;
    // Returns the description of the step. Its texts can contain the name of the stat and the bonus.
    Orvo::VisualPresets::VisualPresetDefinedBundle GetVisual() const { return GetVisual(GetBonusText()); }
    // Returns the description of the step for this level of the tower. Percentages show the growth from the previous level to this one, not the
    // fraction of the base value.
    Orvo::VisualPresets::VisualPresetDefinedBundle GetVisualFor(const Orvo::Attributes::IAttributeSetHolder& tower, int level) const;
    std::string GetBonusText() const;  // returns the raise of the first stat, such as "+10%", or an empty string if no stat is raised

    BonusType Bonus = BonusType::Attributes;               // decides which of the following fields count
    std::vector<TowerAttributeUpgrade> AttributeUpgrades;  // stats that rise
    Engine::Ref<ASkillDefinition> UnlockedSkill;           // skill that runs offer from this level on
    Engine::Ref<ASkillDefinition> OriginalSkill;           // skill that runs no longer offer from this level on
    Engine::Ref<ASkillDefinition> NewSkill;                // skill that replaces originalSkill

private:
    Orvo::VisualPresets::VisualPresetDefinedBundle GetVisual(const std::string& bonus) const;
    const TowerAttributeUpgrade* FirstUpgrade() const;

    // Name of the parameter in texts that is replaced by the name of the stat.
    std::string _attributeParamName = "ATTRIBUTE";
    std::string _bonusParamName = "BONUS";                                   // name of the parameter in texts that is replaced by the bonus
    Engine::Ref<Orvo::VisualPresets::ABaseVisualID> _attributeNameVisualID;  // ID of the name in the visuals of the stat
    Engine::Ref<Orvo::VisualPresets::ABaseVisualID> _attributeIconVisualID;  // ID of the icon in the visuals of the stat
    Orvo::VisualPresets::VisualPresetDefinedBundle _visual;                  // description in the tower's window
};

// Several steps in a row, which several towers can use.
class TowerUpgradeStepGroup : public ATowerUpgradeTrackEntry {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeStepGroup>& type);
    int StepCount() const override { return static_cast<int>(_steps.size()); }
    TowerUpgradeStepPreset* GetStep(int index) override { return _steps[index].Get(); }

private:
    std::vector<Engine::Ref<TowerUpgradeStepPreset>> _steps;  // the upgrades, in their order
};

// The upgrades of a tower: one step for each level from startLevel on. After the last step, the repeating steps are used again and again.
class TowerUpgradeTrack {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrack>& type);
    int StartLevel() const { return _startLevel; }
    bool IsEmpty() const { return _entries.empty() && _repeatingEntries.empty(); }
    const TowerUpgradeStepPreset* GetStepForLevel(int level) const;
    // Returns the upgrades of each level. The stats of a level contain the sum of all raises up to this level.
    std::vector<std::shared_ptr<TowerLevelOverrides>> Generate(const AttributeFields& baseAttributes, int maxLevel) const;

private:
    using Entries = std::vector<Engine::Ref<ATowerUpgradeTrackEntry>>;
    static int CountSteps(const Entries& entries);
    static const TowerUpgradeStepPreset* StepAt(const Entries& entries, int index);

    int _startLevel = 2;        // level of the first step
    Entries _entries;           // steps that are used once, in this order
    Entries _repeatingEntries;  // steps for all further levels, in this order; after the last step, the first one is used again
};

}  // namespace Entities::Level
