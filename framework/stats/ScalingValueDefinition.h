#pragma once

#include "framework/core/definitions/SavedDefinition.h"

namespace Orvo::Utils {

// Defines how much a level adds to a value. Applies to all levels from Level on, up to the level before the Level of the next entry.
struct LevelIncrement {
    static void Describe(Engine::TypeBuilder<LevelIncrement>& type);
    int Level = 1;
    int Increment = 0;
};
using LevelIncrements = std::vector<LevelIncrement>;

// Returns the sum of the increments of all levels above `start`, up to and including `level`. The increment of the first entry also applies to the
// levels below it: with a single entry of +10 for level 3 and a start of 0, level 5 returns 50.
double SumIncrements(const LevelIncrements& increments, int level, int start);
// Returns the sum of the increments of all levels from 1 up to and including `level`. If the first entry is for a level below 1, the sum starts with
// that level.
double SumIncrements(const LevelIncrements& increments, int level);
void SortByLevel(LevelIncrements& increments);

// A value that grows with a level, such as the capacity of a chest.
class ScalingValueDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ScalingValueDefinition>& type);
    float GetValue(int level) const { return static_cast<float>(SumIncrements(_levelData, level)); }

private:
    void Sort() { SortByLevel(_levelData); }

    LevelIncrements _levelData;  // how much each level adds; the value is the sum up to the current level
};

}  // namespace Orvo::Utils
