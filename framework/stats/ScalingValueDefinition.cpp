/*
 * Computes a value as the sum of what each level adds, and sorts the entries whenever they are
 * loaded or read, because the sum needs them in ascending order.
 */
#include "framework/stats/ScalingValueDefinition.h"

#include "engine/types/Type.h"

namespace Orvo::Utils {

double SumIncrements(const LevelIncrements& increments, int level, int start) {
    double sum = 0;
    for (std::size_t i = 0; i < increments.size(); ++i) {
        int end = i + 1 < increments.size() ? std::min(increments[i + 1].Level - 1, level) : level;
        if (end <= start) break;
        // With +10 from level 1 and +20 from level 4, level 5 gives 10 * 3 + 20 * 2 = 70. The
        // casts come first so that large differences and products don't overflow an int.
        sum += static_cast<double>(increments[i].Increment) * (static_cast<double>(end) - start);
        start = end;
    }
    return sum;
}

double SumIncrements(const LevelIncrements& increments, int level) {
    // A first entry for level 3 starts the sum at 0, one for level -2 starts it at -3, so that
    // level -2 itself is included.
    return increments.empty() ? 0 : SumIncrements(increments, level, std::min(increments.front().Level - 1, 0));
}

void SortByLevel(LevelIncrements& increments) { std::ranges::stable_sort(increments, {}, &LevelIncrement::Level); }

void LevelIncrement::Describe(Engine::TypeBuilder<LevelIncrement>& type) { type.Both<&LevelIncrement::Level, &LevelIncrement::Increment>(); }
void ScalingValueDefinition::Describe(Engine::TypeBuilder<ScalingValueDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Both<&ScalingValueDefinition::_levelData>();
    type.AfterLoad(&ScalingValueDefinition::Sort).AfterRead(&ScalingValueDefinition::Sort);
}

}  // namespace Orvo::Utils
