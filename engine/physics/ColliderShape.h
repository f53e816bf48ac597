#pragma once

#include "engine/math/Vector.h"

namespace Engine {

// The volume of a collider: a core and a skin of constant thickness around it. The core of a sphere is a point, that of a capsule is a line, and
// a box has no skin. So all cores are boxes, some without width, and the same calculation works for all shapes.
struct ColliderShape {
    static constexpr float Contact = 1e-4f;  // shapes touch if their distance is less than this, in world units

    Vector3 centre{0, 0, 0};
    Quaternion rotation{1, 0, 0, 0};
    Vector3 half{0, 0, 0};  // half the size of the core
    float radius = 0;

    // Returns the point of the core that is nearest to a point.
    Vector3 ClosestInCore(const Vector3& point) const;
    // Returns the nearest point on the surface, or the point itself if it is inside.
    Vector3 Closest(const Vector3& point) const;
    // Returns the distance from the point to the surface, or 0 if the point is inside.
    float DistanceTo(const Vector3& point) const;
    bool Touches(const ColliderShape& other) const;
    // Returns half the size of the axis-aligned box around the shape.
    Vector3 Extent() const;

    static ColliderShape Sphere(const Vector3& centre, float radius) { return {.centre = centre, .radius = radius}; }
    static ColliderShape Capsule(const Vector3& from, const Vector3& to, float radius);
};

// The direction and distance by which a shape must be moved so that it doesn't overlap another one.
struct Penetration {
    Vector3 direction;
    float depth;
};
std::optional<Penetration> FindPenetration(const ColliderShape& shape, const ColliderShape& other);

// Returns how far a ball can fly before it touches the shape: 0 if it touches it from the start, nullopt if it misses it.
std::optional<float> CastSphere(const ColliderShape& shape, const Vector3& origin, const Vector3& direction, float radius, float maxDistance);

}  // namespace Engine
