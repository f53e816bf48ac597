#include "framework/core/random/StandaloneEngineRandom.h"

#include "engine/Time.h"

namespace Orvo::Utils {

using Engine::Random;

class StandaloneEngineRandom::Turn : public EngineRandom {
public:
    explicit Turn(StandaloneEngineRandom& owner) : _owner(owner) {
        if (!owner._localState) owner.InitState(static_cast<int>(Engine::Time::UtcNow().time_since_epoch().count()));
        Random::SetState(*owner._localState);
    }
    ~Turn() override {
        _owner._localState = Random::GetState();
        Random::SetState(_globalState);
    }

private:
    StandaloneEngineRandom& _owner;
    Random::State _globalState = Random::GetState();
};

StandaloneEngineRandom::StandaloneEngineRandom(std::optional<int> seed) {
    if (seed) InitState(*seed);
}

void StandaloneEngineRandom::InitState(int seed) { _localState = Random::StateOf(seed); }

float StandaloneEngineRandom::Next() { return Turn(*this).Next(); }
bool StandaloneEngineRandom::NextBool() { return Turn(*this).NextBool(); }
int StandaloneEngineRandom::NextInt() { return Turn(*this).NextInt(); }
int StandaloneEngineRandom::NextInt(int max) { return Turn(*this).NextInt(max); }
int StandaloneEngineRandom::NextInt(int min, int max) { return Turn(*this).NextInt(min, max); }
float StandaloneEngineRandom::NextFloat(float max) { return Turn(*this).NextFloat(max); }
float StandaloneEngineRandom::NextFloat(float min, float max) { return Turn(*this).NextFloat(min, max); }

}  // namespace Orvo::Utils
