#pragma once

#include <vector>

#include "engine/objects/StageObject.h"

// Functions that fit an object into the view of a camera.
namespace Orvo::Render {

// Returns the corners of all visible parts of an object in world space, or those of its BoundsProvider.
std::vector<Engine::Vector3> CornersOf(const Engine::StageObject& object);

// Moves the camera, without turning it, so that the points fill its view. Also sets the size of an orthographic camera. padding is a fraction of
// the size of the points' area.
void ScaleToFitCamera(Engine::Camera& camera, const std::vector<Engine::Vector3>& corners, float padding);

}  // namespace Orvo::Render
