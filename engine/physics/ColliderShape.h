#pragma once

#include "engine/math/Vector.h"

namespace Engine {

// The volume of a collider: a core and a skin of constant thickness around it. The core of a sphere is a point, that of a capsule is a line, and
// a box has no skin. So all cores are boxes, some without width, and the same calculation works for all shapes.
struct ColliderShape {
    static constexpr float Contact = 1e-4f;  // shapes that are nearer than this touch

    Vector3 centre{0, 0, 0};
    Quaternion rotation{1, 0, 0, 0};
    Vector3 half{0, 0, 0};  // from the middle of the core to its sides
    float radius = 0;

    // The point of the core that is nearest to another.
    Vector3 ClosestInCore(const Vector3& point) const;
    // The same on or in the whole shape.
    Vector3 Closest(const Vector3& point) const;
    // How far the point is outside; 0 within.
    float DistanceTo(const Vector3& point) const;
    bool Touches(const ColliderShape& other) const;
    // Half the size of the upright box around it.
    Vector3 Extent() const;

    static ColliderShape Sphere(const Vector3& centre, float radius) { return {.centre = centre, .radius = radius}; }
    static ColliderShape Capsule(const Vector3& from, const Vector3& to, float radius);
};

// Which way to push a shape out of another, and how far.
struct Penetration {
    Vector3 direction;
    float depth;
};
std::optional<Penetration> FindPenetration(const ColliderShape& shape, const ColliderShape& other);

// How far a ball can fly before it touches the shape: 0 when it does from the start, nothing when it passes.
std::optional<float> FlyInto(const ColliderShape& shape, const Vector3& origin, const Vector3& direction, float radius, float maxDistance);

}  // namespace Engine
