#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "game/level/fight/hit_modifiers/AHitModifier.h"
#include "game/level/fight/run/IModBehaviour.h"

namespace Entities::Level {

class ASkillDefinition;

// The upgrades that a tower gets at one level and keeps afterwards.
class TowerLevelOverrides {
public:
    struct SkillReplacementEntry {
        static void Describe(Engine::TypeBuilder<SkillReplacementEntry>& type);
        Engine::Ref<ASkillDefinition> OriginalSkill;  // no longer offered from this level on
        Engine::Ref<ASkillDefinition> NewSkill;       // offered in place of OriginalSkill
    };
    static void Describe(Engine::TypeBuilder<TowerLevelOverrides>& type);
    bool AddsAbility() const;  // false if the level only improves stats

    int Level = 1;                                          // first level with these upgrades
    bool ShowInDisplay = true;                              // if true, the tower's window lists this level
    Orvo::VisualPresets::VisualPresetDefinedBundle Visual;  // description in the tower's window
    AttributeFields AttributeOverrides;                     // new values of stats
    HitModifiers HitModifierOverrides;                      // further effects of a hit; each one replaces effects of the same type
    std::vector<std::shared_ptr<Orvo::Modifiers::ISimpleModifierTemplate>> ModifierOverrides;  // bonuses
    std::vector<std::shared_ptr<IModBehaviourTemplate>> BehaviourOverrides;                    // special rules
    std::vector<Engine::Ref<ASkillDefinition>> SkillChoiceUnlocks;                             // skills that runs offer from this level on
    std::vector<SkillReplacementEntry> SkillReplacements;                                      // skills that replace others
};

// The sum of all upgrades up to a level. An upgrade of a higher level replaces conflicting upgrades of lower levels.
struct TowerLevelOverridesAggregated {
    void Apply(const TowerLevelOverrides& overrides);

    AttributeFields AttributeOverrides;
    HitModifiers HitModifierOverrides;
    std::vector<std::shared_ptr<Orvo::Modifiers::ISimpleModifierTemplate>> ModifierOverrides;
    std::vector<std::shared_ptr<IModBehaviourTemplate>> BehaviourOverrides;
    std::vector<ASkillDefinition*> SkillChoiceUnlocks;
};

}  // namespace Entities::Level
