/*
 * Turns uniform numbers of the engine's generator into random amounts with another shape between
 * two bounds. Evaluate chooses a helper and its parameters by the enum value. Normal and Linear
 * reject values and draw again, so the number of draws per result varies, while Power transforms a
 * single draw. The engine's generator is called directly, so RandomHelper::SetGlobalRng has no
 * effect here.
 */
#include "framework/core/random/RandomDistribution.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/math/Random.h"

namespace Orvo::Utils {

using Engine::Random;

namespace {

float StandardNormal() {
    for (;;) {
        float a = Random::Range(-1.0f, 1.0f), b = Random::Range(-1.0f, 1.0f), square = a * a + b * b;
        // Only points inside the unit circle lead to a normal distribution. The centre is excluded
        // because 0 has no logarithm and can't be a divisor.
        if (square == 0 || square >= 1) continue;
        return (Random::Range(0, 2) == 0 ? a : b) * std::sqrt(-2 * std::log(square) / square);
    }
}

// The bounds are deviationsToBound standard deviations from the centre. Values outside are drawn again.
float Normal(float min, float max, float deviationsToBound) {
    auto [low, high] = std::minmax({min, max});
    float centre = (low + high) * 0.5f, deviation = (high - low) * 0.5f / deviationsToBound;
    for (;;) {
        float value = centre + deviation * StandardNormal();
        // The negated test accepts NaN. Otherwise a NaN bound would repeat the loop forever.
        if (!(value > high || value < low)) return value;
    }
}

// Draws random points until one lies below a line that rises by the slope.
float Linear(float min, float max, float slope) {
    // For a slope of 0.5 the line rises from 0.25 to 0.75, for 1 from 0 to 1. A negative slope
    // uses the same line and mirrors the result.
    float steepness = std::abs(slope), offset = (1 - steepness) * 0.5f, y;
    do y = Random::Value();
    while (Random::Value() - offset > y * steepness);
    return std::lerp(min, max, slope < 0 ? 1 - y : y);
}

// The density grows with y to the power of exponent. For exponent 2, the result is the cube root
// of a number from 0 to 1, so 0.5 becomes about 0.79.
float Power(float min, float max, float exponent, bool isTowardsMin) {
    float root = 1 / (exponent + 1);
    float y = std::pow((exponent + 1) * Random::Range(0.0f, root), root);
    return std::lerp(min, max, isTowardsMin ? 1 - y : y);
}

}  // namespace

float RandomDistributionExtensions::Evaluate(RandomDistribution randomDistribution, float min, float max) {
    switch (randomDistribution) {
        case RandomDistribution::Uniform: return Random::Range(min, max);
        case RandomDistribution::Normal60: return Normal(min, max, 0.8416212f);
        case RandomDistribution::Normal80: return Normal(min, max, 1.2815516f);
        case RandomDistribution::Normal90: return Normal(min, max, 1.959964f);
        case RandomDistribution::Normal99: return Normal(min, max, 2.5758293f);
        case RandomDistribution::LinearLeft50: return Linear(min, max, -0.5f);
        case RandomDistribution::LinearLeft100: return Linear(min, max, -1);
        case RandomDistribution::LinearRight50: return Linear(min, max, 0.5f);
        case RandomDistribution::LinearRight100: return Linear(min, max, 1);
        case RandomDistribution::ExpoLeft2: return Power(min, max, 2, true);
        case RandomDistribution::ExpoLeft5: return Power(min, max, 5, true);
        case RandomDistribution::ExpoRight2: return Power(min, max, 2, false);
        case RandomDistribution::ExpoRight5: return Power(min, max, 5, false);
    }
    // Reached if a number cast to the enum has no enumerator.
    throw std::out_of_range(fmt::format("Unknown RandomDistribution {}", static_cast<int>(randomDistribution)));
}

}  // namespace Orvo::Utils
