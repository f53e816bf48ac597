#pragma once

namespace Orvo {

// How a bonus changes a value. Designers' data contains the numeric values.
enum class ValueScalingType { Flat = 0, AdditivePercentage = 1, Multiplier = 2, AdditiveFraction = 3 };

}  // namespace Orvo
