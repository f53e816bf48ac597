#pragma once

#include <optional>

#include "engine/math/Rect.h"
#include "engine/ui/RectTransform.h"

namespace Orvo::Tutorials {

// Converts positions between the screen and the elements of different canvases.
namespace TutorialUtils {

// Returns the area of a UI element on the screen, or the center of an object in the world, with the size 0. Returns nullopt if the
// object is behind the first camera, or if there is no camera.
std::optional<Engine::Rect> GetScreenRect(const Engine::StageObject& object);
// Converts an area on the screen to the local space of an element, relative to its pivot.
std::optional<Engine::Rect> ScreenRectToLocal(const Engine::RectTransform& space, const Engine::Rect& screenRect);
// Returns the area that an object covers in the local space of an element. An object in the world has the given size there. Returns nullopt if
// GetScreenRect does.
std::optional<Engine::Rect> GetLocalRect(const Engine::RectTransform& space, const Engine::StageObject& object,
                                         const Engine::Vector2& worldObjectSize = Engine::Vector2(150));
// Places a UI element exactly over another object. Returns false if the target has no area on the screen, or if one of them isn't on a canvas, which is also
// logged. Objects in the world needn't be on a canvas.
bool MatchPosition(Engine::StageObject& object, const Engine::StageObject& target);

}  // namespace TutorialUtils

}  // namespace Orvo::Tutorials
