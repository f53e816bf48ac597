#pragma once

namespace Orvo::Utils {

// How a random amount spreads between its bounds. The numbers stand in designers' data.
enum class RandomDistribution {
    Uniform = 0,
    // A bell, the narrower the higher the number.
    Normal60 = 1,
    Normal80 = 2,
    Normal90 = 3,
    Normal99 = 4,
    // Straight lines that rise towards one of the bounds.
    LinearLeft50 = 5,
    LinearLeft100 = 6,
    LinearRight50 = 7,
    LinearRight100 = 8,
    // Powers that crowd at one of the bounds.
    ExpoLeft2 = 9,
    ExpoLeft5 = 10,
    ExpoRight2 = 11,
    ExpoRight5 = 12,
};

class RandomDistributionExtensions {
public:
    // Draws from the engine's generator.
    static float Evaluate(RandomDistribution randomDistribution, float min, float max);
};

}  // namespace Orvo::Utils
