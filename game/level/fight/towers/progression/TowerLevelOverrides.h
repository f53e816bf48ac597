#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "game/level/fight/hit_modifiers/AHitModifier.h"
#include "game/level/fight/run/IModBehaviour.h"

namespace Entities::Level {

class ASkillDefinition;

// What a tower gains from one of its levels on.
class TowerLevelOverrides {
public:
    struct SkillReplacementEntry {
        static void Describe(Engine::TypeBuilder<SkillReplacementEntry>& type);
        Engine::Ref<ASkillDefinition> OriginalSkill;
        Engine::Ref<ASkillDefinition> NewSkill;
    };
    static void Describe(Engine::TypeBuilder<TowerLevelOverrides>& type);
    bool IsLesson() const;  // the tower does something new, not only more of the same

    int Level = 1;
    bool ShowInDisplay = true;
    Orvo::VisualPresets::VisualPresetDefinedBundle Visual;
    AttributeFields AttributeOverrides;
    HitModifiers HitModifierOverrides;
    std::vector<std::shared_ptr<Orvo::Modifiers::ISimpleModifierTemplate>> ModifierOverrides;
    std::vector<std::shared_ptr<IModBehaviourTemplate>> BehaviourOverrides;
    std::vector<Engine::Ref<ASkillDefinition>> SkillChoiceUnlocks;
    std::vector<SkillReplacementEntry> SkillReplacements;
};

// All that a tower has gained up to a level. What comes later takes the place of what it conflicts with.
struct TowerLevelOverridesAggregated {
    void Apply(const TowerLevelOverrides& overrides);

    AttributeFields AttributeOverrides;
    HitModifiers HitModifierOverrides;
    std::vector<std::shared_ptr<Orvo::Modifiers::ISimpleModifierTemplate>> ModifierOverrides;
    std::vector<std::shared_ptr<IModBehaviourTemplate>> BehaviourOverrides;
    std::vector<ASkillDefinition*> SkillChoiceUnlocks;
};

}  // namespace Entities::Level
