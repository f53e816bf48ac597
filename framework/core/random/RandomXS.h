#pragma once

#include <cstdint>

#include "framework/core/random/IRandom.h"

namespace Orvo::Utils {

// A small xorshift generator whose state is a single number, which can be saved. The same state returns the same sequence on every device
// and in every version. The state is never 0: a seed of 0 logs a warning and uses DefaultSeed.
class RandomXS : public IRandom {
public:
    static constexpr std::uint32_t DefaultSeed = 0x6E624EB7;

    explicit RandomXS(std::uint32_t seed = DefaultSeed) { InitState(seed); }
    static RandomXS GetNewWithZeroCheck(int seed);  // uses DefaultSeed instead of 0, without a warning
    static RandomXS GetNewWithDefaultSeed() { return RandomXS(); }
    static RandomXS GetNewWithTimeSeed();  // uses a random seed

    void InitState(std::uint32_t seed = DefaultSeed);
    std::uint32_t CurrentState() const { return _state; }
    void SetCurrentState(std::uint32_t state) { InitState(state); }

    float Next() override;
    bool NextBool() override;
    int NextInt() override;
    int NextInt(int max) override;
    int NextInt(int min, int max) override;
    using IRandom::NextFloat;
    float NextFloat(float max) override;
    float NextFloat(float min, float max) override;

    std::uint32_t NextUInt();
    std::uint32_t NextUInt(std::uint32_t max);
    std::uint32_t NextUInt(std::uint32_t min, std::uint32_t max);
    // Return a random number with the precision of a double. Each call advances the state by two steps, because one step returns only 32 bits.
    double NextDouble();
    double NextDouble(double max);
    double NextDouble(double min, double max);

private:
    std::uint32_t Step();

    std::uint32_t _state;
};

}  // namespace Orvo::Utils
