#pragma once

#include "engine/math/Vector.h"

namespace Engine {

// Moves, turns and stretches points of a plane.
struct Affine {
    Vector2 x{1, 0};
    Vector2 y{0, 1};
    Vector2 origin{0, 0};

    Vector2 Turn(const Vector2& direction) const { return x * direction.x + y * direction.y; }
    Vector2 operator*(const Vector2& point) const { return origin + Turn(point); }
    Affine operator*(const Affine& first) const { return {Turn(first.x), Turn(first.y), *this * first.origin}; }
    float Area() const { return x.x * y.y - x.y * y.x; }  // of what was a square of size 1; negative when mirrored
    Affine Inverse() const {                               // brings all to one point where there is none
        float area = Area(), scale = std::abs(area) > 1e-12f ? 1 / area : 0;
        Affine inverse{Vector2(y.y, -x.y) * scale, Vector2(-y.x, x.x) * scale};
        inverse.origin = -inverse.Turn(origin);
        return inverse;
    }
};

}  // namespace Engine
