#pragma once

#include "framework/core/definitions/SavedDefinition.h"

namespace Orvo::Utils {

// Adds the increment for each level from Level up to the next entry.
struct LevelIncrement {
    static void Describe(Engine::TypeBuilder<LevelIncrement>& type);
    int Level = 1;
    int Increment = 0;
};
using LevelIncrements = std::vector<LevelIncrement>;

// Returns the sum of the increments of all levels above start, up to and including level. The increment of the first entry also applies to the levels
// below it: with a single entry of +10 for level 3, level 5 returns 50.
double SumIncrements(const LevelIncrements& increments, int level, int start);
// Starts at level 1, or at the level of the first entry if that is lower.
double SumIncrements(const LevelIncrements& increments, int level);
void SortByLevel(LevelIncrements& increments);

// A value that grows with a level, such as the capacity of a chest.
class ScalingValueDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ScalingValueDefinition>& type);
    float GetValue(int level) const { return static_cast<float>(SumIncrements(_levelData, level)); }

private:
    void Sort() { SortByLevel(_levelData); }

    LevelIncrements _levelData;  // the increment of each level; all increments up to the level are added up
};

}  // namespace Orvo::Utils
