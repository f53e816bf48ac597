/*
 * Draws from a shared 64-bit Mersenne Twister through the standard distributions. Integer draws
 * end in NextInt(min, max) and the others in NextDouble, so other owners of the same generator
 * also advance this sequence.
 */
#include "framework/core/random/SystemRandom.h"

#include <limits>
#include <stdexcept>

namespace Orvo::Utils {

SystemRandom::SystemRandom() : SystemRandom(std::make_shared<Generator>(std::random_device()())) {}
SystemRandom::SystemRandom(int seed) : SystemRandom(std::make_shared<Generator>(seed)) {}
SystemRandom::SystemRandom(std::shared_ptr<Generator> generator) : _generator(std::move(generator)) {}

float SystemRandom::Next() { return static_cast<float>(NextDouble()); }
bool SystemRandom::NextBool() { return NextInt(2) == 1; }
int SystemRandom::NextInt() { return NextInt(std::numeric_limits<int>::max()); }
int SystemRandom::NextInt(int max) { return NextInt(0, max); }

int SystemRandom::NextInt(int min, int max) {
    if (max < min) throw std::invalid_argument("min must be less than or equal to max");
    // The distribution includes both ends, hence max - 1: NextInt(0, 2) gives 0 or 1. Equal bounds
    // would make its range invalid, so they return min without advancing the generator.
    return min == max ? min : std::uniform_int_distribution(min, max - 1)(*_generator);
}

float SystemRandom::NextFloat(float max) { return static_cast<float>(NextDouble() * max); }
float SystemRandom::NextFloat(float min, float max) { return (max - min) * Next() + min; }
double SystemRandom::NextDouble() { return std::uniform_real_distribution()(*_generator); }

}  // namespace Orvo::Utils
