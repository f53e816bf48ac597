#pragma once

#include "engine/math/Vector.h"

namespace Orvo::NoiseGen {

// Three-dimensional simplex noise: values between -1 and 1 that change smoothly with the position. The same seed returns the same values on
// every device.
class Noise {
public:
    explicit Noise(int seed = 0);

    float Evaluate(const Engine::Vector3& point) const;

private:
    int RandomAt(int index) const;

    int _seed;  // 0 to 255
};

}  // namespace Orvo::NoiseGen
