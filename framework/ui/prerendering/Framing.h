#pragma once

#include <vector>

#include "engine/objects/StageObject.h"

namespace Engine {
class Camera;
}

// How a camera shows one thing as large as it can.
namespace Orvo::Render {

// The corners of all that is to be seen of an object, in the world, or of the bounds that it states for itself.
std::vector<Engine::Vector3> CornersOf(const Engine::StageObject& object);

// Moves the camera to where it sees all these points and no more, without turning it; an orthographic one gets the right size too. The
// padding is a part of what it sees.
void ScaleToFitCamera(Engine::Camera& camera, const std::vector<Engine::Vector3>& corners, float padding);

}  // namespace Orvo::Render
