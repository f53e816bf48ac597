/*
 * Implements the vector helpers for limiting, projection, signs and a triangle test. They work on
 * copies and return new vectors. NearestPointOnLine relies on NearestPointOnAxis, which relies on
 * Normalize.
 */
#include "framework/core/numbers/VectorExtensionMethods.h"

#include "engine/math/Random.h"
#include "framework/core/numbers/MathExtensions.h"

namespace Orvo::Core {

using Engine::Vector2;
using Engine::Vector3;

namespace {

float Clamp(float value, const Vector2& range) { return MathExtensions::Clamp(value, range.x, range.y); }

}  // namespace

Vector3 VectorExtensionMethods::ClampX(const Vector3& v, const Vector2& x) { return WithX(v, Clamp(v.x, x)); }
Vector3 VectorExtensionMethods::ClampY(const Vector3& v, const Vector2& y) { return WithY(v, Clamp(v.y, y)); }
Vector3 VectorExtensionMethods::ClampZ(const Vector3& v, const Vector2& z) { return WithZ(v, Clamp(v.z, z)); }

Vector3 VectorExtensionMethods::Normalize(const Vector3& v) {
    float length = glm::length(v);
    // The threshold avoids dividing by a length of zero, which would yield NaN.
    return length > 0.00001f ? v / length : Vector3(0);
}

// The axis passes through the origin. Passing true for isNormalized skips the square root but
// requires length 1: for axis (2, 0, 0) and point (3, 4, 0) the result is (3, 0, 0), with true it
// would be (12, 0, 0).
Vector3 VectorExtensionMethods::NearestPointOnAxis(const Vector3& axisDirection, const Vector3& point, bool isNormalized) {
    Vector3 direction = isNormalized ? axisDirection : Normalize(axisDirection);
    return direction * glm::dot(point, direction);
}

Vector3 VectorExtensionMethods::NearestPointOnLine(const Vector3& lineDirection, const Vector3& point, const Vector3& pointOnLine,
                                                   bool isNormalized) {
    // Moves the line to the origin, projects there and moves the result back.
    return pointOnLine + NearestPointOnAxis(lineDirection, point - pointOnLine, isNormalized);
}

Vector2 VectorExtensionMethods::ProjectOn(const Vector2& vector, const Vector2& onNormal) {
    // Dividing by the squared length lets onNormal have another length than 1, but it must not be
    // zero.
    return onNormal * glm::dot(vector, onNormal) / glm::dot(onNormal, onNormal);
}

float VectorExtensionMethods::MinAbsComponent(const Vector3& v) { return std::min({std::abs(v.x), std::abs(v.y), std::abs(v.z)}); }

Vector3 VectorExtensionMethods::ScaledToOne(const Vector3& v) {
    auto scaled = [](float component) { return component >= 0 ? 1.0f : -1.0f; };
    return {scaled(v.x), scaled(v.y), scaled(v.z)};
}

// s and t are the weights of t3 and t1, multiplied by twice the signed area. The order of the
// corners sets the sign of all three, hence the two mirrored tests. For corners (0, 0), (1, 0),
// (0, 1) and p (0.25, 0.25), s and t are 0.25 and the area term is 1, so p is inside.
bool VectorExtensionMethods::PointInTriangle2D(const Vector2& p, const Vector2& t0, const Vector2& t1, const Vector2& t3) {
    float s = t0.y * t3.x - t0.x * t3.y + (t3.y - t0.y) * p.x + (t0.x - t3.x) * p.y;
    float t = t0.x * t1.y - t0.y * t1.x + (t0.y - t1.y) * p.x + (t1.x - t0.x) * p.y;
    float twiceTheArea = -t1.y * t3.x + t0.y * (t3.x - t1.x) + t0.x * (t1.y - t3.y) + t1.x * t3.y;
    return twiceTheArea < 0 ? s <= 0 && t <= 0 && s + t >= twiceTheArea : s >= 0 && t >= 0 && s + t <= twiceTheArea;
}

float VectorExtensionMethods::RandomComponent(float min, float max) { return Engine::Random::Range(min, max); }

}  // namespace Orvo::Core
