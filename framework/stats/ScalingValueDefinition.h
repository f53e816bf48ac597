#pragma once

#include "framework/core/definitions/SavedDefinition.h"

namespace Orvo::Utils {

// From its level on, every level adds the increment.
struct LevelIncrement {
    static void Describe(Engine::TypeBuilder<LevelIncrement>& type);
    int Level = 1;
    int Increment = 0;
};
using LevelIncrements = std::vector<LevelIncrement>;

// The sum of all increments up to a level. The levels below the first entry count like those above it, from `start` on: a single
// entry of +10 from level 3 has 50 at level 5.
double SumIncrements(const LevelIncrements& increments, int level, int start);
// The same from level 1 on, or from the first entry's level where that is lower.
double SumIncrements(const LevelIncrements& increments, int level);
void SortByLevel(LevelIncrements& increments);

// A value that grows with a level, such as how much a chest holds.
class ScalingValueDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ScalingValueDefinition>& type);
    float GetValue(int level) const { return static_cast<float>(SumIncrements(_levelData, level)); }

private:
    void Sort() { SortByLevel(_levelData); }

    LevelIncrements _levelData;
};

}  // namespace Orvo::Utils
