#pragma once

#include "game/level/fight/towers/progression/TowerSkillTier.h"

namespace Entities::Level {

class ATowerDefinition;

// The skills that a run may offer for a tower. If a level of the tower replaces a skill by another, both are variants of one skill.
class TowerSkills {
public:
    virtual ~TowerSkills() = default;

    const std::vector<Engine::Ref<ASkillDefinition>>& DefaultUpgradeSkills() const { return _defaultUpgradeSkills; }
    std::vector<ASkillDefinition*> AllUpgradeSkills() const;
    bool IsSkillUnlocked(const ASkillDefinition& skill, int level, const SkillInstances* currentSkills) const;
    std::vector<ASkillDefinition*> GetSkillVariants(ASkillDefinition* skill) const;
    ASkillDefinition* GetBaseSkillVariant(ASkillDefinition* skill) const;
    SkillInstances GetTowerSkills(const SkillInstances& skills) const;

    const std::vector<std::shared_ptr<TowerSkillTier>>& SkillTiers() const { return _skillTiers; }
    // Returns the tier with this index, or null if it doesn't exist. Levels of the tower can replace the tier's epic skill by a better variant: the
    // result contains the variant for this level, or no epic skill if only a higher level unlocks it. If level is nullopt, uses the player's current
    // level of the tower.
    std::shared_ptr<const TowerSkillTier> GetSkillTierForLevel(int tierIndex, std::optional<int> level = {}) const;
    std::optional<int> FindSkillTierByEpic(ASkillDefinition* skill) const;
    std::optional<int> FindSkillTierByComponent(const ASkillDefinition* skill) const;
    bool IsSkillTierEpicPicked(int tierIndex, const SkillInstances& towerSkills) const;
    int GetActiveSkillTierIndex(const SkillInstances& towerSkills) const;
    std::optional<SkillTierProgress> TryGetSkillTierProgress(int tierIndex, const SkillInstances& towerSkills, std::optional<int> level = {}) const;

protected:
    std::vector<Engine::Ref<ASkillDefinition>> _defaultUpgradeSkills;  // skills that runs offer from level 1 on
    std::vector<std::shared_ptr<TowerSkillTier>> _skillTiers;          // groups of skills that unlock an epic skill, one after the other

private:
    virtual const ATowerDefinition& Tower() const = 0;  // the tower of which this object is a base class
    bool IsSkillUnlockedByLevel(const ASkillDefinition& skill, int level) const;
};

}  // namespace Entities::Level
