#include "engine/types/Type.h"
#include "game/level/draft/skills/SkillGeneration.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

// Decides for which towers skills may be offered. Applies to all choices of a run: fromRound and toRound have no effect.
class ATowerSkillFilterModifier : public ASkillGenerationModifier, public ITowerWeightModifier {
public:
    enum class FilterScope { SpawnNew = 1, Upgrade = 2, All = 3 };
    static void Describe(Engine::TypeBuilder<ATowerSkillFilterModifier>& type) {
        type.Base<ASkillGenerationModifier>();
        type.Both<&ATowerSkillFilterModifier::Mode, &ATowerSkillFilterModifier::Scope>();
        type.Check([](const ATowerSkillFilterModifier& filter) {
            return filter.RestrictToSkillChoiceRounds ? "A filter for towers applies to all choices. Remove restrict, fromRound and toRound." : "";
        });
    }
    float ModifyTowerWeight(const ASkillDefinition& skill, const ATowerDefinition& tower, float weight) const final {
        auto isInScope = [this](FilterScope kind) { return static_cast<int>(Scope) & static_cast<int>(kind); };
        if (skill.Type() == SkillDefinitionType::SpawnNewTower && !isInScope(FilterScope::SpawnNew)) return weight;
        if (skill.Type() == SkillDefinitionType::UpgradeTower && !isInScope(FilterScope::Upgrade)) return weight;
        return MatchesTower(tower) == (Mode == SkillFilterMode::AllowOnly) ? weight : 0;
    }

    SkillFilterMode Mode = SkillFilterMode::AllowOnly;  // whether cards are offered only for the towers that match the filter, or only for all others
    // Whether the filter applies to cards that add a new tower, to cards that improve a tower, or to both.
    FilterScope Scope = FilterScope::All;

protected:
    virtual bool MatchesTower(const ATowerDefinition& tower) const = 0;
};

class TowerFilterModifier : public ATowerSkillFilterModifier {
public:
    static void Describe(Engine::TypeBuilder<TowerFilterModifier>& type) {
        type.SaveName("SkillFilter_Tower").Base<ATowerSkillFilterModifier>().Both("towers", &TowerFilterModifier::Towers);
    }
    std::vector<Engine::Ref<ATowerDefinition>> Towers;  // the towers that match the filter

protected:
    bool MatchesTower(const ATowerDefinition& tower) const override {
        return std::ranges::any_of(Towers, [&](const auto& accepted) { return accepted == &tower; });
    }
};

class DamageTypeFilterModifier : public ATowerSkillFilterModifier {
public:
    static void Describe(Engine::TypeBuilder<DamageTypeFilterModifier>& type) {
        type.SaveName("SkillFilter_DamageType").Base<ATowerSkillFilterModifier>().Both("damageTypes", &DamageTypeFilterModifier::DamageTypes);
    }
    std::vector<Engine::Ref<DamageTypeDefinition>> DamageTypes;  // towers with these damage types

protected:
    bool MatchesTower(const ATowerDefinition& tower) const override { return tower.DamageType() && Engine::Holds(DamageTypes, tower.DamageType()); }
};

}  // namespace Entities::Level
