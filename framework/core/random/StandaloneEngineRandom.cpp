/*
 * Draws from the engine's global generator by lending it this object's state for the length of one
 * call. Each draw creates a temporary StateInUse, which swaps the states, and its destructor swaps
 * them back after the result is computed.
 */
#include "framework/core/random/StandaloneEngineRandom.h"

#include "engine/Time.h"

namespace Orvo::Utils {

using Engine::Random;

class StandaloneEngineRandom::StateInUse : public EngineRandom {
public:
    explicit StateInUse(StandaloneEngineRandom& owner) : _owner(owner) {
        // Runs only if no seed was set before the first draw.
        if (!owner._localState) owner.InitState(static_cast<int>(Engine::Time::UtcNow().time_since_epoch().count()));
        Random::SetState(*owner._localState);
    }
    // The advanced state must be stored before the global one is restored, or the next draw would
    // repeat the same number.
    ~StateInUse() override {
        _owner._localState = Random::GetState();
        Random::SetState(_globalState);
    }

private:
    StandaloneEngineRandom& _owner;
    // Initialized before the constructor body runs, so it holds the global state from before the
    // swap.
    Random::State _globalState = Random::GetState();
};

StandaloneEngineRandom::StandaloneEngineRandom(std::optional<int> seed) {
    if (seed) InitState(*seed);
}

void StandaloneEngineRandom::InitState(int seed) { _localState = Random::StateOf(seed); }

float StandaloneEngineRandom::Next() { return StateInUse(*this).Next(); }
bool StandaloneEngineRandom::NextBool() { return StateInUse(*this).NextBool(); }
int StandaloneEngineRandom::NextInt() { return StateInUse(*this).NextInt(); }
int StandaloneEngineRandom::NextInt(int max) { return StateInUse(*this).NextInt(max); }
int StandaloneEngineRandom::NextInt(int min, int max) { return StateInUse(*this).NextInt(min, max); }
float StandaloneEngineRandom::NextFloat(float max) { return StateInUse(*this).NextFloat(max); }
float StandaloneEngineRandom::NextFloat(float min, float max) { return StateInUse(*this).NextFloat(min, max); }

}  // namespace Orvo::Utils
