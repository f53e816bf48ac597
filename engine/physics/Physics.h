#pragma once

#include "engine/physics/Collider.h"

namespace Engine {

enum class TriggerQuery : std::uint8_t { UseGlobal, Ignore, Collide };

struct RaycastHit {
    Engine::Collider* Collider = nullptr;
    Vector3 Point{0, 0, 0};
    Vector3 Normal{0, 0, 0};
    float Distance = 0;
};

// Queries about colliders. Results are written to the caller's buffer; those that don't fit are left out. Colliders that have moved since the last
// step are found at their old position, and new ones are found immediately.
class Physics {
public:
    static inline bool QueriesHitTriggers = true;

    using Colliders = std::span<Collider*>;
    static Colliders Overlap(const ColliderShape& shape, std::uint32_t layers, Colliders into, TriggerQuery triggers = TriggerQuery::UseGlobal);

    using Hits = std::span<RaycastHit>;
    // Finds the colliders that a ball touches on a line, or a ray if the radius is 0. The nearest come first. Colliders that it touches at its start
    // have the distance 0.
    static Hits SphereCast(const Vector3& origin, const Vector3& direction, float radius, float maxDistance, std::uint32_t layers, Hits into,
                           TriggerQuery triggers = TriggerQuery::UseGlobal);
    static Hits Raycast(const Vector3& origin, const Vector3& direction, float maxDistance, std::uint32_t layers, Hits into,
                        TriggerQuery triggers = TriggerQuery::UseGlobal) {
        return SphereCast(origin, direction, 0, maxDistance, layers, into, triggers);
    }
    static std::optional<RaycastHit> RaycastNearest(const Vector3& origin, const Vector3& direction, float maxDistance, std::uint32_t layers,
                                                    TriggerQuery triggers = TriggerQuery::UseGlobal);

    static void SetLayersCollide(int a, int b, bool collide);

private:
    friend class Application;
    static void Step(float seconds);
};

}  // namespace Engine
