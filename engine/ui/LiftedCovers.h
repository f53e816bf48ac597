#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/StageObject.h"

namespace Engine {

// Whoever taps means what he has seen. So for a moment after a cover has gone, such as a window, what lay beneath it takes no taps; a finger
// that stays may drag, and what lay above goes on.
class LiftedCovers {
public:
    // Whatever has a CanvasGroup and stops fingers is one by itself.
    static void Add(const StageObject& cover);
    // What has come up unasked takes no taps itself for that moment.
    static void AddArrival(const StageObject& arrival);
    static bool LayOver(const StageObject& object, const Vector2& screenPoint);
    static void Forget();
};

}  // namespace Engine
