#include "engine/draw/world/SunShadow.h"

#include <GLES3/gl3.h>

#include <glm/gtc/matrix_transform.hpp>

#include "engine/Application.h"
#include "engine/draw/Camera.h"
#include "engine/math/Bounds.h"

namespace Engine {

// The height above the ground up to which bodies cast shadows.
constexpr float Height = 3;

// Returns the corners of the visible space between the ground and Height.
static std::array<Vector3, 8> SeenCorners(const View& view, const Sunlight& sun) {
    std::array<Vector3, 8> corners;
    Matrix4 fromClip = glm::inverse(view.projection * view.toCamera);
    for (int i = 0; i < 8; ++i) {
        auto at = [&](float depth) {
            Vector4 point = fromClip * Vector4(i & 1 ? 1 : -1, i & 2 ? 1 : -1, depth, 1);
            return Vector3(point) / point.w;
        };
        Vector3 near = at(-1), towardsFar = at(1) - near;
        float height = sun.Center().y + (i & 4 ? Height : 0);
        // Lines of sight that don't meet the ground end at a distance that is sufficient for a small world.
        float fraction = towardsFar.y < -1e-4f ? std::clamp((height - near.y) / towardsFar.y, 0.0f, 1.0f) : 1;
        constexpr float Farthest = 60;
        corners[i] = near + towardsFar * std::min(fraction, Farthest / std::max(glm::length(towardsFar), 1e-4f));
        if (sun.FadeReach.x <= 0 || sun.FadeReach.y <= 0) continue;
        Vector3 reach(sun.FadeReach.x, Height * 2, sun.FadeReach.y);
        corners[i] = glm::clamp(corners[i], sun.Center() - reach, sun.Center() + reach);
    }
    return corners;
}

void SunShadow::Aim(const View& view, const Sunlight& sun) {
    Vector3 direction = sun.Direction();
    Matrix4 toSun = glm::lookAt(Vector3(0), direction, std::abs(direction.y) > 0.99f ? Vector3(0, 0, 1) : Vector3(0, 1, 0));
    Bounds seen;
    for (const Vector3& corner : SeenCorners(view, sun)) seen.Grow(Vector3(toSun * Vector4(corner, 1)));
    // Rounds the size up, so that the edges of shadows don't flicker while the camera moves.
    float side = std::ceil(std::max({seen.Size().x, seen.Size().y, 1.0f})) + 1;
    constexpr int Smallest = 128, Largest = 2048;
    float neededSize = std::max(view.pixels.size.x, view.pixels.size.y) * (Application::QualityLevel < 1 ? 1 : 2);
    for (_usedSize = Smallest; _usedSize < Largest && static_cast<float>(_usedSize) < neededSize;) _usedSize *= 2;
    _size = std::max(_size, _usedSize);
    _unitsPerPixel = side / static_cast<float>(_usedSize);
    Vector2 from = glm::floor(Vector2(seen.min) / _unitsPerPixel) * _unitsPerPixel;
    constexpr float Margin = 10;
    _toClip = glm::ortho(from.x, from.x + side, from.y, from.y + side, -seen.max.z - Margin, -seen.min.z + Margin) * toSun;
}

void SunShadow::Begin() {
    _target.SetSize(_size, _size);
    _target.Begin();
    glViewport(0, 0, _usedSize, _usedSize);
    glEnable(GL_SCISSOR_TEST);
    glScissor(0, 0, _usedSize, _usedSize);
    _target.ClearDepth();
}

}  // namespace Engine
