#pragma once

#include <optional>

#include "engine/math/Rect.h"
#include "engine/ui/RectTransform.h"

namespace Orvo::Tutorials {

// Where things are on the screen, and how one element is laid over another, whichever canvases they are on.
class TutorialUtils {
public:
    // What it covers: an element its rectangle, a thing in the world a square of the given size, in pixels. Nothing where no camera sees it.
    static std::optional<Engine::Rect> GetScreenRect(const Engine::StageObject& object, float worldObjectSize);
    // In the space of an element, seen from its pivot.
    static std::optional<Engine::Rect> ScreenRectToLocal(const Engine::RectTransform& space, const Engine::Rect& screenRect);
    // Places an element exactly over another one. False, with a word in the log, where that can't be.
    static bool MatchPosition(Engine::StageObject& object, const Engine::StageObject& target);
};

}  // namespace Orvo::Tutorials
