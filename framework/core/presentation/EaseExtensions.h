#pragma once

#include "engine/tween/Ease.h"

namespace Orvo::Utils {

namespace EaseExtensions {

inline float Evaluate(Engine::Ease ease, float from, float to, float time) { return from + (to - from) * Engine::Evaluate(ease, time); }

// Returns the ease in the opposite direction: In for Out and Out for In. InOut stays the same, and all others become Linear. Relies on
// the order In, Out, InOut in the enumeration.
constexpr Engine::Ease GetInverse(Engine::Ease ease) {
    int number = static_cast<int>(ease);
    if (ease < Engine::Ease::InSine || ease > Engine::Ease::InOutBounce) return Engine::Ease::Linear;
    constexpr int toTheOther[] = {1, -1, 0};
    return static_cast<Engine::Ease>(number + toTheOther[(number - static_cast<int>(Engine::Ease::InSine)) % 3]);
}

}  // namespace EaseExtensions

}  // namespace Orvo::Utils
