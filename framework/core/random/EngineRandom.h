#pragma once

#include "framework/core/random/IRandom.h"

namespace Orvo::Utils {

// Uses the engine's random generator, which the whole game shares. The range of its floats includes both ends.
class EngineRandom : public IRandom {
public:
    static void InitState(int seed);  // sets the seed of the engine's generator, so it affects all code that uses this generator

    float Next() override;
    bool NextBool() override;
    int NextInt() override;
    int NextInt(int max) override;
    int NextInt(int min, int max) override;
    using IRandom::NextFloat;
    float NextFloat(float max) override;
    float NextFloat(float min, float max) override;
};

}  // namespace Orvo::Utils
