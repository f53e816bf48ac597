/*
 * Keeps the weight of a tower or sets it to 0. ModifyTowerWeight settles Scope and Mode and is
 * final, so a derived class only answers in MatchesTower whether a tower is on its list.
 */
#pragma once

#include "game/level/draft/skills/SkillGeneration.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"

namespace Entities::Level {

// Decides for which towers skills may be offered.
class ATowerSkillFilterModifier : public ASkillGenerationModifier, public ITowerWeightModifier {
public:
    // The values are bits: All is 1 | 2 = 3, so it includes both other scopes.
    enum class FilterScope { SpawnNew = 1, Upgrade = 2, All = 3 };
    static void Describe(Engine::TypeBuilder<ATowerSkillFilterModifier>& type);
    float ModifyTowerWeight(const ASkillDefinition& skill, const ATowerDefinition& tower, float weight) const final;

    SkillFilterMode Mode = SkillFilterMode::AllowOnly;
    FilterScope Scope = FilterScope::All;

protected:
    virtual bool MatchesTower(const ATowerDefinition& tower) const = 0;
};

class TowerFilterModifier : public ATowerSkillFilterModifier {
public:
    static void Describe(Engine::TypeBuilder<TowerFilterModifier>& type);
    // An empty list matches no tower, so AllowOnly then gives every tower in scope a weight of 0.
    std::vector<Engine::Ref<ATowerDefinition>> Towers;

protected:
    bool MatchesTower(const ATowerDefinition& tower) const override;
};

class DamageTypeFilterModifier : public ATowerSkillFilterModifier {
public:
    static void Describe(Engine::TypeBuilder<DamageTypeFilterModifier>& type);
    std::vector<Engine::Ref<DamageTypeDefinition>> DamageTypes;

protected:
    // A tower without a damage type doesn't match.
    bool MatchesTower(const ATowerDefinition& tower) const override;
};

}  // namespace Entities::Level
