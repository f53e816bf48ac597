#pragma once

#include "engine/math/Vector.h"

namespace Engine {

// An affine transformation in the plane: moves, rotates and scales points.
struct Affine {
    Vector2 x{1, 0};
    Vector2 y{0, 1};
    Vector2 origin{0, 0};

    Vector2 Turn(const Vector2& direction) const { return x * direction.x + y * direction.y; }
    Vector2 operator*(const Vector2& point) const { return origin + Turn(point); }
    Affine operator*(const Affine& first) const { return {Turn(first.x), Turn(first.y), *this * first.origin}; }
    float Area() const { return x.x * y.y - x.y * y.x; }  // the area of a transformed unit square; negative if mirrored
    Affine Inverse() const {                              // if there is no inverse, the result transforms all points to a single point
        float area = Area(), scale = std::abs(area) > 1e-12f ? 1 / area : 0;
        Affine inverse{Vector2(y.y, -x.y) * scale, Vector2(-y.x, x.x) * scale};
        inverse.origin = -inverse.Turn(origin);
        return inverse;
    }
};

}  // namespace Engine
