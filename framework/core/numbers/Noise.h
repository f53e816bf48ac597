#pragma once

#include "engine/math/Vector.h"

namespace Orvo::NoiseGen {

// Values between -1 and 1 that change gently from place to place in a space without end: three-dimensional simplex noise. The same seed
// gives the same values everywhere.
class Noise {
public:
    explicit Noise(int seed = 0);

    float Evaluate(const Engine::Vector3& point) const;

private:
    int RandomAt(int index) const;

    int _seed;  // 256 of them differ
};

}  // namespace Orvo::NoiseGen
