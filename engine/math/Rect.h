#pragma once

#include "engine/Fwd.h"
#include "engine/math/Vector.h"

namespace Engine {

// An axis-aligned rectangle: its lower left corner and its size.
struct Rect {
    Vector2 min{0, 0};
    Vector2 size{0, 0};

    static Rect FromCorners(const Vector2& min, const Vector2& max) { return {min, max - min}; }

    Vector2 Max() const { return min + size; }
    Vector2 Center() const { return min + size * 0.5f; }
    Vector2 At(const Vector2& part) const { return min + size * part; }  // (0, 0) is the lower left corner, (1, 1) the upper right one
    bool Contains(const Vector2& point) const { return point.x >= min.x && point.y >= min.y && point.x < Max().x && point.y < Max().y; }
    bool IsEmpty() const { return size.x <= 0 || size.y <= 0; }
    // Returns the intersection. Its size is never negative.
    Rect Common(const Rect& other) const {
        Vector2 from = glm::max(min, other.min);
        return {from, glm::max(glm::min(Max(), other.Max()) - from, Vector2(0))};
    }

    bool operator==(const Rect&) const = default;
    static void Describe(TypeBuilder<Rect>& type);
};

}  // namespace Engine
