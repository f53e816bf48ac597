#include "framework/core/random/EngineRandom.h"

#include <limits>

#include "engine/math/Random.h"

namespace Orvo::Utils {

using Engine::Random;

void EngineRandom::InitState(int seed) { Random::Seed(seed); }

float EngineRandom::Next() { return Random::Value(); }
bool EngineRandom::NextBool() { return Random::Range(0, 2) == 1; }
int EngineRandom::NextInt() { return Random::Range(0, std::numeric_limits<int>::max()); }
int EngineRandom::NextInt(int max) { return Random::Range(0, max); }
int EngineRandom::NextInt(int min, int max) { return Random::Range(min, max); }
float EngineRandom::NextFloat(float max) { return NextFloat(0, max); }
// Subtracting the smallest float has an effect only if max is 0. For other numbers the difference is lost by rounding.
float EngineRandom::NextFloat(float min, float max) { return Random::Range(min, min < max ? max - std::numeric_limits<float>::denorm_min() : max); }

}  // namespace Orvo::Utils
