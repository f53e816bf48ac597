#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace Engine {

// How long a button ignores taps after another tap at the same place. The player may have meant what was there before.
enum class TapPause {
    None,
    // 0.8 seconds, but only 0.3 seconds if the player has tapped the same button and the same component protected it then. For prices that the player
    // pays again and again, such as those of levels.
    Short,
    Long  // 0.8 seconds
};

// Implemented by components that protect their button, such as a price on it.
struct IRepeatedTapFilter {
    virtual ~IRepeatedTapFilter() = default;
    virtual TapPause PauseAfterTap() const = 0;
};

// Returns where the player has tapped last, in pixels from the lower left corner of the screen. Returns nullopt before the first tap.
std::optional<Vector2> LastTapPosition();

}  // namespace Engine
