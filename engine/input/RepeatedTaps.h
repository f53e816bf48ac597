#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace Engine {

// Implemented by components that protect their button, such as a high price on it. While IgnoresRepeatedTaps returns true, a tap doesn't count if it
// quickly follows another one at the same place. The player may have meant the element that was there before.
struct IRepeatedTapFilter {
    virtual ~IRepeatedTapFilter() = default;
    virtual bool IgnoresRepeatedTaps() const = 0;
};

// Returns where the player has tapped last, in pixels from the lower left corner of the screen. Returns nullopt before the first tap.
std::optional<Vector2> LastTapPosition();

}  // namespace Engine
