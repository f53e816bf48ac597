/*
 * Turns the upgrade steps of a tower into overrides for its levels, and into the visuals that
 * describe a step. Generate walks the levels upwards and lets the step of each level add its
 * raises to one running total, from which the stats of that level are computed. The levels must be
 * visited in ascending order, because nothing is taken out of the total again. The visuals are
 * based on the first raise of a step that has an attribute, and are filled in on a copy, so the
 * step itself stays unchanged.
 */
#include "game/level/fight/towers/progression/TowerUpgradeTrack.h"

#include "engine/types/Type.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/stats/attributes/AttributeFields.h"
#include "game/level/fight/run/ASkillDefinition.h"

namespace Entities::Level {

using namespace Orvo::VisualPresets;

// Keeps one entry per attribute, with flat and percentage raises summed apart, so the order in
// which raises are added doesn't matter. Raises without an attribute are ignored.
void TowerAttributeUpgradeTotals::Add(const TowerAttributeUpgrade& upgrade) {
    if (!upgrade.Attribute) return;
    auto total = std::ranges::find(_totals, upgrade.Attribute.Get(), &Total::attribute);
    // The iterator must be taken from insert, because the insertion can move the elements of the
    // vector.
    if (total == _totals.end()) total = _totals.insert(total, {upgrade.Attribute.Get()});
    (upgrade.Mode == TowerAttributeUpgrade::UpgradeMode::Flat ? total->flat : total->percent) += upgrade.Value;
}

// Computes flat + (1 + percent / 100) * base. With a base of 200, two raises by 10% and a flat
// raise of 5, the result is 5 + 1.2 * 200 = 245.
AttributeFields TowerAttributeUpgradeTotals::CreateFields(const AttributeFields& baseAttributes, int level) const {
    AttributeFields fields;
    for (const Total& total : _totals) {
        auto base = std::ranges::find(baseAttributes, total.attribute, [](const auto& field) { return field->Definition(); });
        // A stat that the tower has no base field for gets no override, not even for a flat raise.
        if (base == baseAttributes.end()) continue;
        // The base is read at the same level, so a base that itself grows with the level is taken
        // into account.
        double baseValue = std::visit([](auto number) { return static_cast<double>(number); }, (*base)->GetValue(level));
        double value = total.flat + (1 + total.percent * 0.01) * baseValue;
        if (total.attribute->Type() == Orvo::Attributes::AttributeType::Int) {
            // Rounds to the nearest whole number. The totals stay unrounded, so rounding errors
            // don't build up from level to level.
            fields.push_back(std::make_shared<Orvo::Attributes::IntConstantAttributeField>(total.attribute, static_cast<int>(std::nearbyint(value))));
        } else {
            fields.push_back(std::make_shared<Orvo::Attributes::FloatConstantAttributeField>(total.attribute, static_cast<float>(value)));
        }
    }
    return fields;
}

std::shared_ptr<TowerLevelOverrides> TowerUpgradeStepPreset::Build(int level, TowerAttributeUpgradeTotals& totals) const {
    auto record = std::make_shared<TowerLevelOverrides>();
    record->Level = level;
    switch (Bonus) {
        case BonusType::Attributes:
            // The record itself gets no stats here. Generate writes the sums into it after this
            // call.
            for (const TowerAttributeUpgrade& upgrade : AttributeUpgrades) totals.Add(upgrade);
            break;
        case BonusType::SkillUnlock:
            if (!UnlockedSkill) return nullptr;
            record->SkillChoiceUnlocks.push_back(UnlockedSkill);
            break;
        case BonusType::SkillReplacement:
            if (!OriginalSkill || !NewSkill) return nullptr;
            record->SkillReplacements.push_back({OriginalSkill, NewSkill});
            break;
    }
    record->Visual = GetVisual();
    return record;
}

// Skips raises without an attribute. The pointer leads into AttributeUpgrades and becomes invalid
// when that list changes.
const TowerAttributeUpgrade* TowerUpgradeStepPreset::FirstUpgrade() const {
    if (Bonus != BonusType::Attributes) return nullptr;
    auto first = std::ranges::find_if(AttributeUpgrades, [](const auto& upgrade) { return static_cast<bool>(upgrade.Attribute); });
    return first == AttributeUpgrades.end() ? nullptr : &*first;
}

std::string TowerUpgradeStepPreset::GetBonusText() const {
    const TowerAttributeUpgrade* upgrade = FirstUpgrade();
    if (!upgrade) return "";
    bool isFlat = upgrade->Mode == TowerAttributeUpgrade::UpgradeMode::Flat;
    // The formatter's text is returned as it is, without adding a sign. Percentages skip the
    // formatter and use the format below.
    if (const auto* formatter = isFlat ? upgrade->Attribute->DiffFormatter() : nullptr) return formatter->FormatValue(upgrade->Value);
    using Orvo::Utils::FormatHelper;
    // Rounds to two decimals, so 3.14159 becomes 3.14. Zero gets a plus sign, too.
    float value = std::round(upgrade->Value * 100) / 100;
    return (value >= 0 ? "+" : "") + (isFlat ? FormatHelper::FormatNumber(value) : FormatHelper::FormatPercent(value));
}

// With a base of 100 and 10% per level, a stat rises from 110 to 120. The step then shows 120 /
// 110 - 1, rounded to one decimal: +9.1%.
VisualPresetDefinedBundle TowerUpgradeStepPreset::GetVisualFor(const Orvo::Attributes::IAttributeSetHolder& tower, int level) const {
    const TowerAttributeUpgrade* upgrade = FirstUpgrade();
    bool isPart = upgrade && upgrade->Mode == TowerAttributeUpgrade::UpgradeMode::PercentOfBase;
    auto previousValue = isPart ? tower.TryGetAttributeValue(*upgrade->Attribute, level - 1) : std::nullopt;
    auto newValue = isPart ? tower.TryGetAttributeValue(*upgrade->Attribute, level) : std::nullopt;
    auto number = [](const auto& value) { return std::visit([](auto number) { return static_cast<double>(number); }, *value); };
    // Flat raises, stats that the tower can't supply and a previous value of 0, by which one can't
    // divide, fall back to the bonus as configured. The check for missing values must come before
    // number, which dereferences them.
    if (!previousValue || !newValue || number(previousValue) == 0) return GetVisual();
    double percent = std::round((number(newValue) / number(previousValue) - 1) * 1000) / 10;
    return GetVisual((percent < 0 ? "" : "+") + Orvo::Utils::FormatHelper::FormatPercent(static_cast<float>(percent)));
}

VisualPresetDefinedBundle TowerUpgradeStepPreset::GetVisual(const std::string& bonus) const {
    const TowerAttributeUpgrade* upgrade = FirstUpgrade();
    if (!upgrade) return _visual;
    VisualPresetDefinedBundle visual = _visual;
    const VisualPresetBundle& attribute = upgrade->Attribute->Visual();
    if (auto* icons = _attributeIconVisualID ? attribute.TryGetPreset<SpriteVisualPreset>() : nullptr) {
        // Takes over the attribute's whole list of sprites, but only if it contains the wanted
        // icon. Otherwise, the step keeps its own sprites.
        if (icons->Find(_attributeIconVisualID.Get())) visual.AddPreset<SpriteVisualPreset>().Elements = icons->Elements;
    }
    const auto* name =
        _attributeNameVisualID ? attribute.TryGetValueByUniqueID<LocalizedStringVisualPreset>(_attributeNameVisualID->UniqueID()) : nullptr;
    if (auto* texts = visual.TryGetPreset<LocalizedStringVisualPreset>()) {
        for (auto& text : texts->Elements) {
            // If the attribute has no such name, this parameter is left as it is, while the bonus
            // is still filled in.
            if (name) text.PresetValue.SetParameterValue(_attributeParamName, name->ToString());
            text.PresetValue.SetParameterValue(_bonusParamName, bonus);
        }
    }
    return visual;
}

// Empty entries count as 0 steps. StepAt has to count in the same way, or levels would shift to
// other steps.
int TowerUpgradeTrack::CountSteps(const Entries& entries) {
    int count = 0;
    for (const auto& entry : entries) count += entry ? entry->StepCount() : 0;
    return count;
}

// Subtracts the steps of each entry it passes. In entries with 1, 3 and 1 steps, index 2 becomes 1
// in the second entry, which is that entry's second step.
const TowerUpgradeStepPreset* TowerUpgradeTrack::StepAt(const Entries& entries, int index) {
    for (const auto& entry : entries) {
        int count = entry ? entry->StepCount() : 0;
        if (index < count) return entry->GetStep(index);
        index -= count;
    }
    return nullptr;
}

// With start level 2, three single-use steps and two repeating ones, level 8 has offset 6, and (6
// - 3) % 2 = 1 selects the second repeating step. Levels below the start have no step.
const TowerUpgradeStepPreset* TowerUpgradeTrack::GetStepForLevel(int level) const {
    int offset = level - _startLevel;
    if (offset < 0) return nullptr;
    int entrySteps = CountSteps(_entries), repeatingSteps = CountSteps(_repeatingEntries);
    if (offset < entrySteps) return StepAt(_entries, offset);
    // The check for repeating steps also prevents a modulo by 0.
    return repeatingSteps > 0 ? StepAt(_repeatingEntries, (offset - entrySteps) % repeatingSteps) : nullptr;
}

std::vector<std::shared_ptr<TowerLevelOverrides>> TowerUpgradeTrack::Generate(const AttributeFields& baseAttributes, int maxLevel) const {
    std::vector<std::shared_ptr<TowerLevelOverrides>> records;
    TowerAttributeUpgradeTotals totals;
    for (int level = _startLevel; level <= maxLevel; ++level) {
        const TowerUpgradeStepPreset* step = GetStepForLevel(level);
        // The step must be built before the totals are read, so that its raises already count at
        // its own level.
        std::shared_ptr<TowerLevelOverrides> record = step ? step->Build(level, totals) : nullptr;
        if (totals.HasAny()) {
            // From the first raise on, each level needs a record with the sums, even if it has no
            // step or its skill is missing.
            if (!record) record = std::make_shared<TowerLevelOverrides>();
            record->Level = level;
            std::ranges::move(totals.CreateFields(baseAttributes, level), std::back_inserter(record->AttributeOverrides));
        }
        // Levels without a step before the first raise produce no record, so an index in the
        // result doesn't tell the level. Use the record's Level.
        if (record) records.push_back(std::move(record));
    }
    return records;
}

void TowerAttributeUpgrade::Describe(Engine::TypeBuilder<TowerAttributeUpgrade>& type) {
    type.Fields<&TowerAttributeUpgrade::Attribute, &TowerAttributeUpgrade::Mode, &TowerAttributeUpgrade::Value>();
}
void TowerUpgradeStepPreset::Describe(Engine::TypeBuilder<TowerUpgradeStepPreset>& type) {
    using Self = TowerUpgradeStepPreset;
    type.Fields<&Self::Bonus, &Self::AttributeUpgrades, &Self::UnlockedSkill, &Self::OriginalSkill, &Self::NewSkill, &Self::_attributeNameVisualID,
                &Self::_attributeIconVisualID>();
    type.Field<&Self::_bonusParamName>().Names("placeholder");
    type.Field<&Self::_attributeParamName>().Names("placeholder");
    // These names equal the defaults of _attributeParamName and _bonusParamName, by which
    // GetVisual fills the texts. Keep them the same.
    type.Field<&Self::_visual>().Placeholders({"ATTRIBUTE", "BONUS"});
}
void TowerUpgradeStepGroup::Describe(Engine::TypeBuilder<TowerUpgradeStepGroup>& type) { type.Field<&TowerUpgradeStepGroup::_steps>(); }
void TowerUpgradeTrack::Describe(Engine::TypeBuilder<TowerUpgradeTrack>& type) {
    type.Field<&TowerUpgradeTrack::_startLevel>();
    type.Field<&TowerUpgradeTrack::_entries>().FormerName("steps");
    type.Field<&TowerUpgradeTrack::_repeatingEntries>().FormerName("repeatingSteps");
}

}  // namespace Entities::Level
