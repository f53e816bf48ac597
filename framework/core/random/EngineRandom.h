#pragma once

#include "framework/core/random/IRandom.h"

namespace Orvo::Utils {

// The engine's own generator, one sequence for the whole game. Its floats reach both ends of their range.
class EngineRandom : public IRandom {
public:
    static void InitState(int seed);  // for everyone who draws from it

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
