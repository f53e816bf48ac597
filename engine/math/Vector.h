/*
 * Gives glm's types the engine's names and numbers the two axes.
 */
#pragma once

#include <cstdint>
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

namespace Engine {

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;
using Matrix4 = glm::mat4;

// The values equal the indices of x and y in a Vector2.
enum class Axis : std::uint8_t { Horizontal = 0, Vertical = 1 };

}  // namespace Engine
