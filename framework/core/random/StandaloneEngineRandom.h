#pragma once

#include <optional>

#include "engine/math/Random.h"
#include "framework/core/random/EngineRandom.h"

namespace Orvo::Utils {

// Uses the same algorithm as the engine's generator, but has its own state. Its numbers depend only on its own seed, and drawing them doesn't change
// the sequence of the rest of the game.
class StandaloneEngineRandom : public IRandom {
public:
    // If seed is nullopt, the first draw uses the current time as seed.
    explicit StandaloneEngineRandom(std::optional<int> seed = {});
    void InitState(int seed);

    float Next() override;
    bool NextBool() override;
    int NextInt() override;
    int NextInt(int max) override;
    int NextInt(int min, int max) override;
    using IRandom::NextFloat;
    float NextFloat(float max) override;
    float NextFloat(float min, float max) override;

private:
    // While an instance exists, the engine's generator uses the state of this object.
    class StateInUse;

    std::optional<Engine::Random::State> _localState;
};

}  // namespace Orvo::Utils
