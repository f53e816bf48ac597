#pragma once

#include <cstdint>
#include <memory>
#include <random>

#include "framework/core/random/IRandom.h"

namespace Orvo::Utils {

// Uses a generator of the standard library. A generator that is passed in is shared, not copied.
class SystemRandom : public IRandom {
public:
    using Generator = std::mt19937_64;

    SystemRandom();  // uses a random seed
    explicit SystemRandom(int seed);
    explicit SystemRandom(std::shared_ptr<Generator> generator);

    float Next() override;
    bool NextBool() override;
    int NextInt() override;
    int NextInt(int max) override;
    int NextInt(int min, int max) override;
    using IRandom::NextFloat;
    float NextFloat(float max) override;
    float NextFloat(float min, float max) override;
    double NextDouble();  // 0 <= result < 1

private:
    std::shared_ptr<Generator> _generator;
};

}  // namespace Orvo::Utils
