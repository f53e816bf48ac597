#pragma once

#include "engine/objects/Ref.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

using SkillInstances = std::vector<std::shared_ptr<ASkillInstance>>;

// A skill that counts towards a tier, and its improved versions. Each of them that the run owns counts.
struct SkillTierComponent {
    static void Describe(Engine::TypeBuilder<SkillTierComponent>& type);
    bool Contains(const ASkillDefinition* skill) const;

    Engine::Ref<ASkillDefinition> BaseSkill;
    std::vector<Engine::Ref<ASkillDefinition>> Upgrades;
};

// A group of skills of one tower. If the player has enough of them, runs offer the epic skill. Taking the epic skill opens the next tier.
class TowerSkillTier {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillTier>& type);

    const std::vector<SkillTierComponent>& Components() const { return _components; }
    int RequiredComponents() const { return std::max(_requiredComponents, 1); }
    ASkillDefinition* EpicSkill() const { return _epicSkill.Get(); }
    bool IsComponent(const ASkillDefinition* skill) const;
    int GetComponentCount(const SkillInstances& skills) const;
    bool IsUnlockedBySkills(const SkillInstances& skills) const { return GetComponentCount(skills) >= RequiredComponents(); }
    std::shared_ptr<TowerSkillTier> GetCopyWithEpicSkill(ASkillDefinition* epicSkill) const;

private:
    std::vector<SkillTierComponent> _components;  // skills that count towards requiredComponents
    int _requiredComponents = 3;                  // number of skills needed for the epic skill
    Engine::Ref<ASkillDefinition> _epicSkill;
};

// The progress of a run in one tier.
struct SkillTierProgress {
    int TierIndex = 0;
    std::shared_ptr<const TowerSkillTier> Tier;
    int CurrentComponents = 0;
    bool IsActiveTier = false;
    bool EpicPicked = false;
    bool ThresholdMet() const { return CurrentComponents >= Tier->RequiredComponents(); }
};

}  // namespace Entities::Level
