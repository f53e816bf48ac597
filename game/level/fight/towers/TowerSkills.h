#pragma once

#include "game/level/fight/towers/progression/TowerSkillTier.h"

namespace Entities::Level {

class ATowerDefinition;

// Which skills a run may offer for a tower. Skills that its levels replace by others are variants of one skill.
class TowerSkills {
public:
    virtual ~TowerSkills() = default;

    const std::vector<Engine::Ref<ASkillDefinition>>& DefaultUpgradeSkills() const { return _defaultUpgradeSkills; }
    std::vector<ASkillDefinition*> AllUpgradeSkills() const;
    bool IsSkillUnlocked(const ASkillDefinition& skill, int level, const SkillInstances* currentSkills) const;
    std::vector<ASkillDefinition*> GetSkillVariants(ASkillDefinition* skill) const;
    ASkillDefinition* GetBaseSkillVariant(ASkillDefinition* skill) const;
    SkillInstances GetTowerSkills(const SkillInstances& all) const;

    const std::vector<std::shared_ptr<TowerSkillTier>>& SkillTiers() const { return _skillTiers; }
    // With the epic skill that the level gives it; without a level, the current one. None where there is no such tier.
    std::shared_ptr<const TowerSkillTier> GetSkillTierForLevel(int tierIndex, std::optional<int> level = {}) const;
    std::optional<int> FindSkillTierByEpic(ASkillDefinition* skill) const;
    std::optional<int> FindSkillTierByComponent(const ASkillDefinition* skill) const;
    bool IsSkillTierEpicPicked(int tierIndex, const SkillInstances& towerSkills) const;
    int GetActiveSkillTierIndex(const SkillInstances& towerSkills) const;
    std::optional<SkillTierProgress> TryGetSkillTierProgress(int tierIndex, const SkillInstances& towerSkills, std::optional<int> level = {}) const;

protected:
    std::vector<Engine::Ref<ASkillDefinition>> _defaultUpgradeSkills;
    std::vector<std::shared_ptr<TowerSkillTier>> _skillTiers;

private:
    virtual const ATowerDefinition& Tower() const = 0;  // whose they are
    bool IsSkillUnlockedByLevel(const ASkillDefinition& skill, int level) const;
};

}  // namespace Entities::Level
