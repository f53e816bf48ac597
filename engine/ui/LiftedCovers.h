#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/StageObject.h"

namespace Engine {

// Blocks taps for a moment where a cover, such as a window, has just disappeared, because the player meant the cover and not the buttons below it.
// Dragging still works, and so do elements that were above the cover.
namespace LiftedCovers {

// Blocks taps for a moment in the area of a cover that disappears. Called automatically for covers with a CanvasGroup that blocks touches.
void Add(const StageObject& cover);
// Blocks taps for a moment on an element that has just appeared or got another function without a request of the player, and on everything
// below it. Taps that have already begun there don't count, either.
void AddArrival(const StageObject& arrival);
// The same for a window that opened automatically. Prices in it ignore taps for longer, because a player who aimed at a button below may tap a
// moment later.
void AddAutomaticWindow(const StageObject& window);
// Returns true if the object ignores a tap at this point. Set isPrice if the tap would pay a price.
bool IgnoresTap(const StageObject& object, const Vector2& screenPoint, bool isPrice = false);
void Forget();

}  // namespace LiftedCovers

}  // namespace Engine
