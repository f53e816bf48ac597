#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"

// Draw lines in the world, such as the path of a projectile. These functions only exist in development builds, so that players never see the lines.
// Code that calls them must be between #ifndef NDEBUG and #endif.
#ifndef NDEBUG
namespace Debug {

// Draws a line from start to end for the given time. If `seconds` is 0, it is visible in one frame.
void DrawLine(const Engine::Vector3& start, const Engine::Vector3& end, const Engine::Color& color = {}, float seconds = 0);
// Draws a line from start to start + direction.
void DrawRay(const Engine::Vector3& start, const Engine::Vector3& direction, const Engine::Color& color = {}, float seconds = 0);

}  // namespace Debug
#endif
