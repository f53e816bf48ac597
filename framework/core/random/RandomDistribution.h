#pragma once

namespace Orvo::Utils {

// The distribution of a random amount between two bounds. Designers' data contains the numeric values.
enum class RandomDistribution {
    Uniform = 0,
    // Normal distributions. The higher the number, the closer the values lie to the centre.
    Normal60 = 1,
    Normal80 = 2,
    Normal90 = 3,
    Normal99 = 4,
    // Linear distributions that rise towards the minimum (Left) or the maximum (Right).
    LinearLeft50 = 5,
    LinearLeft100 = 6,
    LinearRight50 = 7,
    LinearRight100 = 8,
    // Power distributions that are concentrated at the minimum (Left) or the maximum (Right).
    ExpoLeft2 = 9,
    ExpoLeft5 = 10,
    ExpoRight2 = 11,
    ExpoRight5 = 12,
};

namespace RandomDistributionExtensions {

// Returns a random number between min and max with the given distribution. Uses the engine's random generator.
float Evaluate(RandomDistribution randomDistribution, float min, float max);

}  // namespace RandomDistributionExtensions

}  // namespace Orvo::Utils
