/*
 * Adds up the upgrades of single levels into one total. Apply doesn't look at the level number, so
 * the caller has to pass the levels in rising order for higher ones to win. Stats, hit effects,
 * bonuses and rules share Merge and differ only in what counts as a conflict, while skills are
 * kept as a list without duplicates.
 */
#include "game/level/fight/towers/progression/TowerLevelOverrides.h"

#include "engine/types/Type.h"
#include "framework/stats/modifiers/AModifierApplyConstraint.h"
#include "game/level/fight/run/ASkillDefinition.h"

namespace Entities::Level {

namespace {

// Appends all entries of added to into. Before, removes those entries of into that an added entry replaces.
template <class List, class Replaces>
void Merge(List& into, const List& added, Replaces replaces) {
    for (const auto& addedOverride : added) {
        if (!addedOverride) continue;
        // Null entries are never added, so present can be dereferenced. An entry can also replace
        // an earlier one from the same level.
        std::erase_if(into, [&](const auto& present) { return replaces(*present, *addedOverride); });
        into.push_back(addedOverride);
    }
}

}  // namespace

bool TowerLevelOverrides::AddsAbility() const {
    // New stat values and the description don't count as an ability.
    return !HitModifierOverrides.empty() || !ModifierOverrides.empty() || !BehaviourOverrides.empty() || !SkillChoiceUnlocks.empty() ||
           !SkillReplacements.empty();
}

void TowerLevelOverridesAggregated::Apply(const TowerLevelOverrides& overrides) {
    Merge(AttributeOverrides, overrides.AttributeOverrides, [](const auto& a, const auto& b) { return a.Definition() == b.Definition(); });
    Merge(HitModifierOverrides, overrides.HitModifierOverrides, [](const auto& a, const auto& b) { return a.IsConflictingWith(b); });
    Merge(ModifierOverrides, overrides.ModifierOverrides, [](const auto& a, const auto& b) {
        if (a.ModifierType() != b.ModifierType()) return false;
        // Constraints are compared by content if both exist. If only one bonus has a constraint,
        // both bonuses are kept; if neither has one, the newer bonus replaces the older.
        return a.Constraint() && b.Constraint() ? *a.Constraint() == *b.Constraint() : a.Constraint() == b.Constraint();
    });
    Merge(BehaviourOverrides, overrides.BehaviourOverrides, [](const auto& a, const auto& b) { return a.IsConflictingWith(b); });
    for (const auto& skill : overrides.SkillChoiceUnlocks) {
        if (skill && !Engine::Holds(SkillChoiceUnlocks, skill.Get())) SkillChoiceUnlocks.push_back(skill.Get());
    }
    // Runs after the unlocks, so a level can replace a skill that it unlocks itself. Entries apply
    // in order: A to B, then B to C, leaves only C. The new skill is added even if the original
    // was not in the list.
    for (const auto& entry : overrides.SkillReplacements) {
        ASkillDefinition *original = entry.OriginalSkill.Get(), *replacement = entry.NewSkill.Get();
        if (!original || !replacement) continue;
        std::erase(SkillChoiceUnlocks, original);
        if (!Engine::Holds(SkillChoiceUnlocks, replacement)) SkillChoiceUnlocks.push_back(replacement);
    }
}

void TowerLevelOverrides::SkillReplacementEntry::Describe(Engine::TypeBuilder<SkillReplacementEntry>& type) {
    type.Fields<&SkillReplacementEntry::OriginalSkill, &SkillReplacementEntry::NewSkill>();
}

void TowerLevelOverrides::Describe(Engine::TypeBuilder<TowerLevelOverrides>& type) {
    using Self = TowerLevelOverrides;
    type.Fields<&Self::Level, &Self::ShowInDisplay, &Self::Visual, &Self::AttributeOverrides, &Self::HitModifierOverrides, &Self::ModifierOverrides,
                &Self::BehaviourOverrides, &Self::SkillChoiceUnlocks, &Self::SkillReplacements>();
}

}  // namespace Entities::Level
