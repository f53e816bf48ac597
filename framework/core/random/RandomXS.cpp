/*
 * Draws numbers from one 32-bit xorshift state. Each draw goes through Step, which returns the
 * current state and advances it, so the number of steps taken decides what comes next. Integer
 * draws scale a step to the range, while floating-point draws place its bits in a mantissa.
 */
#include "framework/core/random/RandomXS.h"

#include <bit>
#include <random>
#include <stdexcept>

#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

namespace {

void CheckOrder(bool isOrdered) {
    if (!isOrdered) throw std::invalid_argument("min must be less than or equal to max");
}

}  // namespace

RandomXS RandomXS::GetNewWithZeroCheck(int seed) { return RandomXS(seed == 0 ? DefaultSeed : static_cast<std::uint32_t>(seed)); }
RandomXS RandomXS::GetNewWithTimeSeed() { return GetNewWithZeroCheck(static_cast<int>(std::random_device()())); }

void RandomXS::InitState(std::uint32_t seed) {
    if (seed == 0) Debug::LogWarning("[RandomXS] Seed must be non-zero, applying default seed");
    // A state of 0 would stay 0 in Step, since shifts and xors of 0 give 0.
    _state = seed == 0 ? DefaultSeed : seed;
}

// Calculates the next state and returns the previous one.
std::uint32_t RandomXS::Step() {
    std::uint32_t before = _state;
    _state ^= _state << 13;
    _state ^= _state >> 17;
    _state ^= _state << 5;
    return before;
}

// The upper 23 bits become the mantissa of a float in [1, 2). A step of 0x80000000 gives 1.5 - 1 =
// 0.5.
float RandomXS::Next() { return std::bit_cast<float>(Step() >> 9 | 0x3F800000) - 1; }
bool RandomXS::NextBool() { return Step() & 1; }
int RandomXS::NextInt() { return NextInt(0x7FFFFFFF); }

int RandomXS::NextInt(int max) {
    if (max < 0) throw std::invalid_argument("max must be positive");
    return static_cast<int>(NextUInt(static_cast<std::uint32_t>(max)));
}

int RandomXS::NextInt(int min, int max) {
    CheckOrder(min <= max);
    return min + static_cast<int>(NextUInt(static_cast<std::uint32_t>(max) - static_cast<std::uint32_t>(min)));
}

float RandomXS::NextFloat(float max) { return Next() * max; }
float RandomXS::NextFloat(float min, float max) { return (max - min) * Next() + min; }

// A step is at least 1, so subtracting 1 makes 0 possible.
std::uint32_t RandomXS::NextUInt() { return Step() - 1; }
// The 64-bit product can't overflow, and its upper half is below max: 0x80000000 * 10 >> 32 is 5.
// A max of 0 returns 0 but still advances the state.
std::uint32_t RandomXS::NextUInt(std::uint32_t max) { return static_cast<std::uint32_t>(std::uint64_t{Step()} * max >> 32); }

std::uint32_t RandomXS::NextUInt(std::uint32_t min, std::uint32_t max) {
    CheckOrder(min <= max);
    return min + NextUInt(max - min);
}

double RandomXS::NextDouble() {
    // Shifted by 20, the first step reaches the top of the 52-bit mantissa, and the second fills
    // the low bits.
    std::uint64_t first = Step(), second = Step();
    return std::bit_cast<double>((first << 20 ^ second) | 0x3FF0000000000000) - 1;
}

double RandomXS::NextDouble(double max) { return NextDouble() * max; }
double RandomXS::NextDouble(double min, double max) { return (max - min) * NextDouble() + min; }

}  // namespace Orvo::Utils
