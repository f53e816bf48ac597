#pragma once

namespace Orvo {

// How a value changes another. The numbers stand in designers' data.
enum class ValueScalingType { Flat = 0, AdditivePercentage = 1, Multiplier = 2, AdditiveFraction = 3 };

}  // namespace Orvo
