/*
 * Generates the type description of each modifier class in the stat table. Including the table
 * expands STAT once per entry, and each expansion defines Describe through DescribeStat and a
 * static object for that class. A new stat in the table therefore needs no change here unless its
 * name in saves differs.
 */
#include "game/level/fight/attributes/StatModifiers.h"

#include "framework/stats/modifiers/DescribedModifier.h"

namespace Entities::Level {

namespace {

// Classes that have another name in saves: name of the class, name in saves.
const std::pair<std::string_view, std::string_view> SaveNames[] = {
    {"SplashDamageMultiplierModifier", "SplashDamageValueModifier"},
    {"MaxRelativeRangeModifier", "MaxRelRangeModifier"},
};

template <class T, class Base>
void DescribeStat(Engine::TypeBuilder<T>& type, std::string_view name) {
    type.template Base<Base>();
    // Looks up the class name, so MaxRelativeRangeModifier is saved as MaxRelRangeModifier.
    // Renaming a class without adapting its entry would change its name in saves.
    auto saveName = std::ranges::find(SaveNames, name, &std::pair<std::string_view, std::string_view>::first);
    type.SaveName(std::string(saveName == std::end(SaveNames) ? name : saveName->second));
    if (name == "HitModifierChanceModifier") type.FormerName("ChanceToApplyEffectModifier");
}

}  // namespace

// The kind selects the base by pasting: Float gives AFloatValueModifier.
#define STAT(modifier, kind, owner, variable, attribute)                                                                                             \
    void modifier::Describe(Engine::TypeBuilder<modifier>& type) {                                                                                   \
        DescribeStat<modifier, Orvo::Modifiers::A##kind##ValueModifier>(type, #modifier);                                                            \
    }                                                                                                                                                \
    static const Orvo::Modifiers::DescribedModifier<modifier> described##modifier;
#include "game/level/fight/attributes/StatTable.h"

}  // namespace Entities::Level
