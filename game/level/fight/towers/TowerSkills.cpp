/*
 * Decides which skills a run may offer for a tower, from the tower's level and from the skills
 * already picked in the run. The level side walks the tower's level overrides, which unlock skills
 * or replace one by another. The run side works with tiers: the first tier whose epic skill isn't
 * picked yet is the active one. IsSkillUnlocked joins both sides. Epic picks are compared through
 * GetSkillVariants, so they still count after a level has swapped the skill. These checks don't
 * look at the owning tower, so they expect a list filtered by GetTowerSkills.
 */
#include "game/level/fight/towers/TowerSkills.h"

#include "framework/core/game/AGame.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/run/IDraft.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/progression/TowerLevelOverrides.h"

namespace Entities::Level {

// Collects skills regardless of level, so the result also holds skills that are still locked. The
// order is defaults, then unlocks and replacements per level, then epic skills.
std::vector<ASkillDefinition*> TowerSkills::AllUpgradeSkills() const {
    std::vector<ASkillDefinition*> skills;
    auto add = [&](const auto& skill) {
        // Drops empty references and duplicates; a skill that is both a default and a replacement
        // appears once, at its first position.
        if (skill && !Engine::Holds(skills, &*skill)) skills.push_back(&*skill);
    };
    std::ranges::for_each(_defaultUpgradeSkills, add);
    for (const auto& overrides : Tower().LoadoutLevelOverrides()) {
        std::ranges::for_each(overrides->SkillChoiceUnlocks, add);
        for (const auto& entry : overrides->SkillReplacements) add(entry.NewSkill);
    }
    for (const auto& tier : _skillTiers) add(tier->EpicSkill());
    return skills;
}

// Repeats the search until it finds no new variant, because a skill may be replaced several times, and the levels are not sorted by these
// replacements.
std::vector<ASkillDefinition*> TowerSkills::GetSkillVariants(ASkillDefinition* skill) const {
    std::vector<ASkillDefinition*> variants;
    if (skill) variants.push_back(skill);
    auto add = [&](ASkillDefinition* from, ASkillDefinition* to) {
        if (!from || !to || !Engine::Holds(variants, from) || Engine::Holds(variants, to)) return;
        variants.push_back(to);
    };
    // With B→C listed before A→B, a search from A finds B in the first pass, C in the second and
    // nothing in the third, which ends the loop. Each skill is added at most once, so circular
    // replacements end too. For a null skill the list is empty and the loop doesn't start.
    for (std::size_t previousCount = 0; previousCount != variants.size();) {
        previousCount = variants.size();
        for (const auto& overrides : Tower().LoadoutLevelOverrides()) {
            for (const auto& entry : overrides->SkillReplacements) {
                // Following each replacement in both directions gives the same set of variants
                // from whichever of them the search starts; only the order differs.
                add(entry.OriginalSkill.Get(), entry.NewSkill.Get());
                add(entry.NewSkill.Get(), entry.OriginalSkill.Get());
            }
        }
    }
    return variants;
}

// Returns the first variant that no level introduces as a replacement: for A→B→C, all three give
// A. If the replacements form a circle, no variant qualifies and the skill itself is returned.
ASkillDefinition* TowerSkills::GetBaseSkillVariant(ASkillDefinition* skill) const {
    for (ASkillDefinition* variant : GetSkillVariants(skill)) {
        bool isReplacement = std::ranges::any_of(Tower().LoadoutLevelOverrides(), [&](const auto& overrides) {
            return std::ranges::any_of(overrides->SkillReplacements, [&](const auto& entry) { return entry.NewSkill == variant; });
        });
        if (!isReplacement) return variant;
    }
    return skill;
}

std::shared_ptr<const TowerSkillTier> TowerSkills::GetSkillTierForLevel(int tierIndex, std::optional<int> level) const {
    if (tierIndex < 0 || tierIndex >= static_cast<int>(_skillTiers.size())) return nullptr;
    const std::shared_ptr<TowerSkillTier>& tier = _skillTiers[tierIndex];
    ASkillDefinition* epic = tier->EpicSkill();
    // Without an epic skill there is nothing to replace or lock, so the stored tier is shared as
    // it is.
    if (!epic) return tier;
    int current = level.value_or(Tower().CurrentLoadoutLevel());
    bool isListed = false, isUnlocked = false;
    ASkillDefinition* variant = epic;
    for (const auto& overrides : Tower().LoadoutLevelOverrides()) {
        if (Engine::Holds(overrides->SkillChoiceUnlocks, epic)) {
            // An epic skill that no level lists counts as unlocked. A listed one needs at least
            // one listing at or below the current level, so this check must come before higher
            // levels are skipped.
            isListed = true;
            isUnlocked |= overrides->Level <= current;
        }
        if (overrides->Level > current) continue;
        // Looks for the current variant, not the original epic skill, so that replacements chain:
        // A→B at level 3 and B→C at level 6 give C at level 6. This needs A→B to come first in the
        // list, and each level advances the chain by one step at most.
        auto entry =
            std::ranges::find_if(overrides->SkillReplacements, [&](const auto& replacement) { return replacement.OriginalSkill == variant; });
        bool isUpgrade =
            entry != overrides->SkillReplacements.end() && entry->NewSkill && entry->NewSkill->Type() == SkillDefinitionType::UpgradeTower;
        if (isUpgrade) variant = entry->NewSkill.Get();
    }
    // The stored tier is shared by all levels, so a different epic skill goes into a copy. With A
    // unlocked at level 5 and replaced by B at level 8, level 4 gets a copy without epic skill,
    // level 5 the stored tier and level 8 a copy with B.
    if (isListed && !isUnlocked) return tier->GetCopyWithEpicSkill(nullptr);
    return variant == epic ? tier : tier->GetCopyWithEpicSkill(variant);
}

std::optional<int> TowerSkills::FindSkillTierByEpic(ASkillDefinition* skill) const {
    for (std::size_t i = 0; i < _skillTiers.size(); ++i) {
        std::vector<ASkillDefinition*> variants = GetSkillVariants(_skillTiers[i]->EpicSkill());
        if (Engine::Holds(variants, skill)) return static_cast<int>(i);
    }
    return std::nullopt;
}

std::optional<int> TowerSkills::FindSkillTierByComponent(const ASkillDefinition* skill) const {
    auto tier = std::ranges::find_if(_skillTiers, [&](const auto& candidate) { return candidate && candidate->IsComponent(skill); });
    return tier == _skillTiers.end() ? std::nullopt : std::optional(static_cast<int>(tier - _skillTiers.begin()));
}

// Returns false for a tier without epic skill, because its list of variants is empty.
bool TowerSkills::IsSkillTierEpicPicked(int tierIndex, const SkillInstances& towerSkills) const {
    if (tierIndex < 0 || tierIndex >= static_cast<int>(_skillTiers.size())) return false;
    std::vector<ASkillDefinition*> variants = GetSkillVariants(_skillTiers[tierIndex]->EpicSkill());
    return std::ranges::any_of(towerSkills, [&](const auto& skill) { return Engine::Holds(variants, skill->Definition()); });
}

// Stops at the first gap: if the epic skills of tiers 0 and 2 are picked, the result is 1. If all
// are picked, it is the number of tiers, which is not a valid index.
int TowerSkills::GetActiveSkillTierIndex(const SkillInstances& towerSkills) const {
    int index = 0;
    while (index < static_cast<int>(_skillTiers.size()) && IsSkillTierEpicPicked(index, towerSkills)) ++index;
    return index;
}

// Counts components on the tier for this level, but checks the picked epic skill on the stored
// tier. A picked epic skill is therefore still reported when this level has none.
std::optional<SkillTierProgress> TowerSkills::TryGetSkillTierProgress(int tierIndex, const SkillInstances& towerSkills,
                                                                      std::optional<int> level) const {
    std::shared_ptr<const TowerSkillTier> tier = GetSkillTierForLevel(tierIndex, level);
    if (!tier) return std::nullopt;
    return SkillTierProgress{tierIndex, tier, tier->GetComponentCount(towerSkills), tierIndex == GetActiveSkillTierIndex(towerSkills),
                             IsSkillTierEpicPicked(tierIndex, towerSkills)};
}

SkillInstances TowerSkills::GetTowerSkills(const SkillInstances& skills) const {
    SkillInstances towerSkills;
    for (const auto& skill : skills) {
        if (skill->Definition() && skill->Definition()->Type() == SkillDefinitionType::UpgradeTower && skill->Tower() == &Tower())
            towerSkills.push_back(skill);
    }
    return towerSkills;
}

// Goes through the overrides in list order, and a later match overrules an earlier one. A skill
// unlocked at level 3 and replaced at level 6 is unlocked at level 5, but not at level 7.
bool TowerSkills::IsSkillUnlockedByLevel(const ASkillDefinition& skill, int level) const {
    bool isUnlocked = Engine::Holds(_defaultUpgradeSkills, &skill);
    for (const auto& overrides : Tower().LoadoutLevelOverrides()) {
        // Runs before higher levels are skipped, so that a listed skill is locked below its level
        // even if it is a default skill.
        if (Engine::Holds(overrides->SkillChoiceUnlocks, &skill)) isUnlocked = level >= overrides->Level;
        if (overrides->Level > level) continue;
        for (const auto& entry : overrides->SkillReplacements) {
            if (entry.OriginalSkill == &skill) isUnlocked = false;
            else if (entry.NewSkill == &skill) isUnlocked = true;
        }
    }
    return isUnlocked;
}

bool TowerSkills::IsSkillUnlocked(const ASkillDefinition& skill, int level, const SkillInstances* currentSkills) const {
    if (!skill.IsSupportedBy(Tower())) return false;
    bool isUnlockedByLevel = IsSkillUnlockedByLevel(skill, level);
    if (_skillTiers.empty()) return isUnlockedByLevel;

    SkillInstances towerSkills = currentSkills ? GetTowerSkills(*currentSkills) : SkillInstances();
    int active = GetActiveSkillTierIndex(towerSkills);
    for (int i = 0; i < static_cast<int>(_skillTiers.size()); ++i) {
        std::shared_ptr<const TowerSkillTier> tier = GetSkillTierForLevel(i, level);
        if (tier->EpicSkill() != &skill) continue;
        // An epic skill depends on picks alone: its tier must be completed already, or be active
        // with its components satisfied. Without currentSkills it stays locked.
        return currentSkills && (i < active || (i == active && tier->IsUnlockedBySkills(towerSkills)));
    }
    if (!isUnlockedByLevel) return false;
    std::optional<int> tier = currentSkills ? FindSkillTierByComponent(&skill) : std::nullopt;
    // Skills outside the tiers need only the level, and so do all components once every tier is
    // completed. With tier 1 active, components of tier 1 are offered, those of tier 2 are not,
    // and those of tier 0 depend on the draft.
    if (!tier || active >= static_cast<int>(_skillTiers.size()) || *tier == active) return true;
    if (*tier > active) return false;
    auto* draft = Orvo::Core::AGame::Service<IDraft>();
    return draft && draft->OffersCompletedTiers();
}

}  // namespace Entities::Level
