#pragma once

#include <limits>

#include "engine/Fwd.h"
#include "engine/math/Vector.h"

namespace Engine {

// An axis-aligned box. In an empty box, min is greater than max.
struct Bounds {
    Vector3 min{std::numeric_limits<float>::max()};
    Vector3 max{std::numeric_limits<float>::lowest()};

    static Bounds Around(const Vector3& center, const Vector3& size) { return {center - size * 0.5f, center + size * 0.5f}; }

    bool IsEmpty() const { return min.x > max.x; }
    Vector3 Center() const { return (min + max) * 0.5f; }
    Vector3 Size() const { return max - min; }
    Vector3 Extents() const { return Size() * 0.5f; }

    void Grow(const Vector3& point) {
        min = glm::min(min, point);
        max = glm::max(max, point);
    }
    void Grow(const Bounds& other) {
        min = glm::min(min, other.min);
        max = glm::max(max, other.max);
    }
    // Returns the smallest axis-aligned box that contains this box after the transformation.
    Bounds Moved(const Matrix4& matrix) const {
        if (IsEmpty()) return *this;
        Vector3 half = Extents();
        Vector3 reach = glm::abs(Vector3(matrix[0])) * half.x + glm::abs(Vector3(matrix[1])) * half.y + glm::abs(Vector3(matrix[2])) * half.z;
        Vector3 center(matrix * Vector4(Center(), 1));
        return {center - reach, center + reach};
    }

    bool operator==(const Bounds&) const = default;
};

}  // namespace Engine
