#pragma once

#include "engine/math/Vector.h"

namespace Orvo::Core {

enum class Dimension { x = 0, y = 1, z = 2 };

// Functions for vectors. Operators aren't repeated here: they add, multiply and divide by component, as in `v + Vector3(1, 0, 2)`.
class VectorExtensionMethods {
public:
    using Vector2 = Engine::Vector2;
    using Vector3 = Engine::Vector3;

    static Vector2 xy(const Vector3& v) { return {v.x, v.y}; }
    static Vector2 xz(const Vector3& v) { return {v.x, v.z}; }
    static Vector2 yz(const Vector3& v) { return {v.y, v.z}; }
    static Vector2 yx(const Vector3& v) { return {v.y, v.x}; }
    static Vector2 zx(const Vector3& v) { return {v.z, v.x}; }
    static Vector2 zy(const Vector3& v) { return {v.z, v.y}; }

    // Return a copy in which the named components have new values. WithZ also converts a Vector2 to a Vector3.
    template <class V>
    static V WithX(V v, float x) {
        return v.x = x, v;
    }
    template <class V>
    static V WithY(V v, float y) {
        return v.y = y, v;
    }
    template <class V>
    static V WithZ(V v, float z) {
        return v.z = z, v;
    }
    template <class V>
    static V WithW(V v, float w) {
        return v.w = w, v;
    }
    static Vector3 WithZ(const Vector2& v, float z) { return {v, z}; }
    static Vector3 WithXY(const Vector3& v, float x, float y) { return {x, y, v.z}; }
    static Vector3 WithXZ(const Vector3& v, float x, float z) { return {x, v.y, z}; }
    static Vector3 WithYZ(const Vector3& v, float y, float z) { return {v.x, y, z}; }

    // Return a copy in which all components except the named one are 0.
    template <class V>
    static V OnlyX(const V& v) {
        return WithX(V(0), v.x);
    }
    template <class V>
    static V OnlyY(const V& v) {
        return WithY(V(0), v.y);
    }
    template <class V>
    static V OnlyZ(const V& v) {
        return WithZ(V(0), v.z);
    }

    // Read and change the component that dimension selects. A Vector2 has no z: for Dimension::Z, Get returns 0 and the other functions do nothing.
    template <class V>
    static float Get(const V& v, Dimension dimension) {
        return Has<V>(dimension) ? v[Index(dimension)] : 0;
    }
    template <class V>
    static void Set(V& v, Dimension dimension, float value) {
        if (Has<V>(dimension)) v[Index(dimension)] = value;
    }
    template <class V>
    static void Add(V& v, Dimension dimension, float value) {
        Set(v, dimension, Get(v, dimension) + value);
    }
    template <class V>
    static void Multiply(V& v, Dimension dimension, float value) {
        Set(v, dimension, Get(v, dimension) * value);
    }

    // Limit the named components to a range. A range is a vector with the minimum as x and the maximum as y: `ClampX(position, {-3, 3})`.
    static Vector3 ClampX(const Vector3& v, const Vector2& x);
    static Vector3 ClampY(const Vector3& v, const Vector2& y);
    static Vector3 ClampZ(const Vector3& v, const Vector2& z);
    static Vector3 ClampXY(const Vector3& v, const Vector2& x, const Vector2& y) { return ClampX(ClampY(v, y), x); }
    static Vector3 ClampXZ(const Vector3& v, const Vector2& x, const Vector2& z) { return ClampX(ClampZ(v, z), x); }
    static Vector3 ClampYZ(const Vector3& v, const Vector2& y, const Vector2& z) { return ClampY(ClampZ(v, z), y); }
    static Vector3 ClampAll(const Vector3& v, const Vector2& x, const Vector2& y, const Vector2& z) { return ClampX(ClampYZ(v, y, z), x); }
    static Vector3 ClampAll(const Vector3& v, const Vector2& range) { return ClampAll(v, range, range, range); }

    // Returns the point between v and v2 at a fraction of the distance. Below 0 or above 1, the point lies outside the two vectors.
    template <class V>
    static V Towards(const V& v, const V& v2, float normalizedDistance) {
        return v + (v2 - v) * normalizedDistance;
    }
    template <class V>
    static V InBetween(const V& v, const V& v2) {
        return Towards(v, v2, 0.5f);
    }

    // Returns a vector with the same direction and the length 1, or zero if the length of v is almost zero.
    static Vector3 Normalize(const Vector3& v);
    static Vector3 NearestPointOnAxis(const Vector3& axisDirection, const Vector3& point, bool isNormalized = false);
    static Vector3 NearestPointOnLine(const Vector3& lineDirection, const Vector3& point, const Vector3& pointOnLine, bool isNormalized = false);
    static Vector2 ProjectOn(const Vector2& vector, const Vector2& onNormal);

    static float MinAbsComponent(const Vector3& v);
    static Vector3 ScaledToOne(const Vector3& v);  // each component becomes 1 or -1; 0 becomes 1

    // Returns whether p is inside a triangle or on its edge. The corners may be in any order.
    static bool PointInTriangle2D(const Vector2& p, const Vector2& t0, const Vector2& t1, const Vector2& t3);

    template <class V>
    static V Random(float min = -1, float max = 1) {
        V v;
        for (int i = 0; i < V::length(); ++i) v[i] = RandomComponent(min, max);
        return v;
    }

private:
    static int Index(Dimension dimension) { return static_cast<int>(dimension); }
    template <class V>
    static bool Has(Dimension dimension) {
        return Index(dimension) < V::length();
    }
    static float RandomComponent(float min, float max);
};

}  // namespace Orvo::Core
