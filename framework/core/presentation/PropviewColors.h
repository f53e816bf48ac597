#pragma once

#include "engine/math/Color.h"

namespace Orvo::External {

// Colours for developers, for example in the load report.
namespace PropviewColors {

using Color = Engine::Color;

inline constexpr Color Red{0.9f, 0.05f, 0.05f}, Orange{0.9f, 0.45f, 0.05f}, Yellow{1, 1, 0}, Lime{0.65f, 0.9f, 0.05f}, Green{0.29f, 0.9f, 0.05f};
inline constexpr Color Cyan{0, 1, 0.75f}, Aqua{0.05f, 0.75f, 0.9f}, Blue{0.05f, 0.26f, 0.9f}, Purple{0.65f, 0.15f, 1}, Magenta{0.95f, 0.05f, 0.85f};
inline constexpr Color Pink{1, 0, 0.5f}, White{1, 1, 1}, LightGrey{0.75f, 0.75f, 0.75f}, Grey{0.5f, 0.5f, 0.5f}, DarkGrey{0.25f, 0.25f, 0.25f};
inline constexpr Color Black{0, 0, 0}, Error{1, 0.32f, 0.29f}, Warning{1, 0.75f, 0.02f};

// Returns a distinct colour for each of count items, as far apart as possible. Returns red if the index is invalid.
Color GetRainbowColor(int index, int count);

}  // namespace PropviewColors

}  // namespace Orvo::External
