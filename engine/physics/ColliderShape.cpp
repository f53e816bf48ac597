#include "engine/physics/ColliderShape.h"

namespace Engine {

namespace {

constexpr float Contact = ColliderShape::Contact;

struct Gap {
    Vector3 from;  // a point in the core of the first shape
    Vector3 to;    // a point in the core of the second shape
};

// Returns true for capsules whose line is vertical.
bool IsUpright(const ColliderShape& shape) { return shape.half.x == 0 && shape.half.z == 0 && shape.rotation.x == 0 && shape.rotation.z == 0; }

Gap FindGapOfUpright(const ColliderShape& a, const ColliderShape& b) {
    float low = std::max(a.centre.y - a.half.y, b.centre.y - b.half.y), high = std::min(a.centre.y + a.half.y, b.centre.y + b.half.y);
    if (low <= high) low = high = (low + high) / 2;
    bool isBelow = a.centre.y < b.centre.y;
    return {{a.centre.x, isBelow ? high : low, a.centre.z}, {b.centre.x, isBelow ? low : high, b.centre.z}};
}

// Finds the nearest points of the cores of two shapes. The core of a shape is the shape without its rounding: a point for a ball, a line for a
// capsule. The search alternates between both cores and always takes the point that is nearest to the last one, until the points don't change any
// more.
Gap FindGap(const ColliderShape& a, const ColliderShape& b) {
    if (a.half == Vector3(0)) return {a.centre, b.ClosestInCore(a.centre)};
    if (IsUpright(a) && IsUpright(b)) return FindGapOfUpright(a, b);
    Vector3 to = b.ClosestInCore(a.centre);
    if (b.half == Vector3(0)) return {a.ClosestInCore(to), to};
    Vector3 from = a.ClosestInCore(to);
    for (int i = 0; i < 32; ++i) {
        Vector3 next = b.ClosestInCore(from);
        bool isSettled = glm::distance(next, to) < Contact * 0.1f;
        to = next;
        from = a.ClosestInCore(to);
        if (isSettled) break;
    }
    return {from, to};
}

// Returns the distance from the middle of the core to its farthest point in a direction.
float Reach(const ColliderShape& shape, const Vector3& direction) {
    Vector3 local = glm::abs(glm::conjugate(shape.rotation) * direction);
    return glm::dot(local, shape.half);
}

// Finds the shortest way to separate overlapping cores along one of their axes.
Penetration FindSeparation(const ColliderShape& shape, const ColliderShape& other) {
    Penetration best{{0, 1, 0}, std::numeric_limits<float>::max()};
    Vector3 apart = shape.centre - other.centre;
    for (const ColliderShape* sides : {&other, &shape}) {
        for (int i = 0; i < 3; ++i) {
            Vector3 axis(0);
            axis[i] = 1;
            axis = sides->rotation * axis;
            float distance = glm::dot(apart, axis);
            float depth = Reach(shape, axis) + Reach(other, axis) - std::abs(distance);
            if (depth < best.depth) best = {distance < 0 ? -axis : axis, depth};
        }
    }
    return best;
}

}  // namespace

Vector3 ColliderShape::ClosestInCore(const Vector3& point) const {
    if (half == Vector3(0)) return centre;
    if (IsUpright(*this)) return {centre.x, centre.y + std::clamp(point.y - centre.y, -half.y, half.y), centre.z};
    Vector3 local = glm::conjugate(rotation) * (point - centre);
    return centre + rotation * glm::clamp(local, -half, half);
}

Vector3 ColliderShape::Closest(const Vector3& point) const {
    Vector3 inCore = ClosestInCore(point);
    float distance = glm::distance(point, inCore);
    return distance <= radius ? point : inCore + (point - inCore) * (radius / distance);
}

float ColliderShape::DistanceTo(const Vector3& point) const { return std::max(glm::distance(point, ClosestInCore(point)) - radius, 0.0f); }

bool ColliderShape::Touches(const ColliderShape& other) const {
    Gap gap = FindGap(*this, other);
    Vector3 between = gap.to - gap.from;
    float reach = radius + other.radius + Contact;
    return glm::dot(between, between) <= reach * reach;
}

Vector3 ColliderShape::Extent() const {
    if (half == Vector3(0)) return Vector3(radius);
    glm::mat3 axes = glm::mat3_cast(rotation);
    return glm::abs(axes[0]) * half.x + glm::abs(axes[1]) * half.y + glm::abs(axes[2]) * half.z + radius;
}

ColliderShape ColliderShape::Capsule(const Vector3& from, const Vector3& to, float radius) {
    Vector3 along = to - from;
    float length = glm::length(along);
    ColliderShape capsule{.centre = (from + to) * 0.5f, .half = {0, length / 2, 0}, .radius = radius};
    if (length > 1e-6f) capsule.rotation = Quaternion(Vector3(0, 1, 0), along / length);
    return capsule;
}

std::optional<Penetration> FindPenetration(const ColliderShape& shape, const ColliderShape& other) {
    Gap gap = FindGap(shape, other);
    Vector3 offset = gap.from - gap.to;
    float distance = glm::length(offset);
    float skins = shape.radius + other.radius;
    if (distance > skins) return std::nullopt;
    if (distance > Contact) return Penetration{offset / distance, skins - distance};
    Penetration separation = FindSeparation(shape, other);
    separation.depth += skins;
    return separation;
}

std::optional<float> CastSphere(const ColliderShape& shape, const Vector3& origin, const Vector3& direction, float radius, float maxDistance) {
    // Returns early for shapes that are far from the whole line, which are most.
    float near = glm::length(shape.half) + shape.radius + radius + 2 * Contact;
    Vector3 perpendicular = glm::cross(shape.centre - origin, direction);
    if (glm::dot(perpendicular, perpendicular) > near * near * glm::dot(direction, direction)) return std::nullopt;
    // Moves the ball by its distance to the shape, again and again, until it touches it.
    float travelled = 0;
    for (int i = 0; i < 128 && travelled <= maxDistance; ++i) {
        float distance = shape.DistanceTo(origin + direction * travelled) - radius;
        if (distance <= Contact) return travelled;
        travelled += distance;
    }
    return std::nullopt;
}

}  // namespace Engine
