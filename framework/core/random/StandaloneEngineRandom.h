#pragma once

#include <optional>

#include "engine/math/Random.h"
#include "framework/core/random/EngineRandom.h"

namespace Orvo::Utils {

// Draws like the engine's generator but from a sequence of its own: the same seed gives the same numbers, whatever the
// rest of the game draws, and the game's own sequence goes on as if nothing had been drawn here.
class StandaloneEngineRandom : public IRandom {
public:
    // Without a seed, the clock gives one at the first draw.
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
    // While it lives, the engine draws from the private sequence.
    class Turn;

    std::optional<Engine::Random::State> _localState;
};

}  // namespace Orvo::Utils
