/*
 * Finds the box around a quad on its target by projecting the corners and keeping the smallest and
 * largest positions.
 */
#include "engine/draw/Quad.h"

namespace Engine {

std::pair<Vector2, Vector2> Quad::Bounds(const Matrix4& toClipSpace, const Vector2& targetSize) const {
    Vector2 from(std::numeric_limits<float>::max()), to(std::numeric_limits<float>::lowest());
    auto add = [&](const Vector3& point) {
        Vector4 clip = toClipSpace * Vector4(point, 1);
        Vector2 position = Vector2(clip) / std::max(std::abs(clip.w), 1e-6f) * 0.5f + 0.5f;
        from = glm::min(from, position);
        to = glm::max(to, position);
    };
    if (kind & Triangle) {
        for (const Vector3& corner : {center, right, up}) add(corner);
        return {from, to};
    }
    for (int corner = 0; corner < 4; ++corner) {
        // The soft edge reaches beyond the shape. The two bits choose the sides: corner 1 is (1,
        // -1).
        Vector2 offset = (half + softness) * Vector2(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1);
        add(center + right * offset.x + up * offset.y);
    }
    // One more pixel on each side, which is 0.005 on a target 200 pixels wide.
    Vector2 smoothRim = 1.f / targetSize;
    return {from - smoothRim, to + smoothRim};
}

}  // namespace Engine
