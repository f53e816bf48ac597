/*
 * Decides which skills count towards a tier and how many of them a run owns, which is compared
 * with the required number to unlock the epic skill.
 */
#include "game/level/fight/towers/progression/TowerSkillTier.h"

#include "engine/types/Type.h"
#include "game/level/fight/run/ASkillDefinition.h"

namespace Entities::Level {

// Without the null test, a missing BaseSkill would match a null skill.
bool SkillTierComponent::Contains(const ASkillDefinition* skill) const { return skill && (BaseSkill == skill || Engine::Holds(Upgrades, skill)); }

bool TowerSkillTier::IsComponent(const ASkillDefinition* skill) const {
    return std::ranges::any_of(_components, [&](const SkillTierComponent& component) { return component.Contains(skill); });
}

int TowerSkillTier::GetComponentCount(const SkillInstances& skills) const {
    // Counts owned skills, not components: a base skill and one of its upgrades together give 2.
    return static_cast<int>(std::ranges::count_if(skills, [&](const auto& skill) { return IsComponent(skill->Definition()); }));
}

std::shared_ptr<TowerSkillTier> TowerSkillTier::GetCopyWithEpicSkill(ASkillDefinition* epicSkill) const {
    // The original tier may be shared, so only the copy gets the other epic skill.
    auto copy = std::make_shared<TowerSkillTier>(*this);
    copy->_epicSkill = epicSkill;
    return copy;
}

void SkillTierComponent::Describe(Engine::TypeBuilder<SkillTierComponent>& type) {
    type.Fields<&SkillTierComponent::BaseSkill, &SkillTierComponent::Upgrades>();
}
void TowerSkillTier::Describe(Engine::TypeBuilder<TowerSkillTier>& type) {
    type.Field<&TowerSkillTier::_components>();
    type.Field<&TowerSkillTier::_requiredComponents>().FormerName("requiredInstances");
    type.Field<&TowerSkillTier::_epicSkill>().FormerName("unlockedSkillDefinition");
}

}  // namespace Entities::Level
