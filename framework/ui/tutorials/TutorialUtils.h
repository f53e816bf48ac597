#pragma once

#include <optional>

#include "engine/math/Rect.h"
#include "engine/ui/RectTransform.h"

namespace Orvo::Tutorials {

// Converts positions between the screen and the elements of different canvases.
class TutorialUtils {
public:
    // Returns the area of a UI element on the screen. For an object in the world, returns a square with the given size in pixels around it. Returns
    // nullopt if no camera sees the object.
    static std::optional<Engine::Rect> GetScreenRect(const Engine::StageObject& object, float worldObjectSize);
    // Converts an area on the screen to the local space of an element, relative to its pivot.
    static std::optional<Engine::Rect> ScreenRectToLocal(const Engine::RectTransform& space, const Engine::Rect& screenRect);
    // Places a UI element exactly over another object. Returns false if no camera sees the target, or if the element has no parent on a canvas,
    // which is also logged.
    static bool MatchPosition(Engine::StageObject& object, const Engine::StageObject& target);
};

}  // namespace Orvo::Tutorials
