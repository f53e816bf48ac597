/*
 * Answers overlap and cast queries and passes steps and layer settings on to the current Contacts.
 * A query asks ForEachNear for the colliders near a box, tests the exact shape of each and fills
 * the caller's span from the front. The returned span is the filled part of that buffer.
 */
#include "engine/physics/Physics.h"

#include "engine/physics/Contacts.h"

namespace Engine {

static bool Includes(TriggerQuery triggers) {
    return triggers == TriggerQuery::UseGlobal ? Physics::QueriesHitTriggers : triggers == TriggerQuery::Collide;
}

void Physics::Step(float seconds) { Contacts::Current().Step(seconds); }
void Physics::SetLayersCollide(int a, int b, bool collide) { Contacts::Current().SetLayersCollide(a, b, collide); }

Physics::Colliders Physics::Overlap(const ColliderShape& shape, std::uint32_t layers, Colliders into, TriggerQuery triggers) {
    std::size_t count = 0;
    Contacts::Current().ForEachNear(shape.centre, shape.Extent(), layers, Includes(triggers), [&](Collider& collider, const ColliderShape& other) {
        if (count < into.size() && shape.Touches(other)) into[count++] = &collider;
    });
    return into.first(count);
}

Physics::Hits Physics::SphereCast(const Vector3& origin, const Vector3& direction, float radius, float maxDistance, std::uint32_t layers, Hits into,
                                  TriggerQuery triggers) {
    std::size_t count = 0;
    // Keeps the offset finite: an infinite distance times a zero component of the direction would
    // be NaN.
    maxDistance = std::min(maxDistance, 10000.0f);
    Vector3 offset = direction * maxDistance;
    auto test = [&](Collider& collider, const ColliderShape& shape) {
        // Once the buffer is full, only a hit nearer than the last one kept matters.
        float farthest = count < into.size() ? maxDistance : count > 0 ? into[count - 1].Distance : -1;
        std::optional<float> distance = CastSphere(shape, origin, direction, radius, farthest);
        if (!distance) return;
        count = std::min(count + 1, into.size());
        std::size_t index = count - 1;
        // Inserts by distance. In a full buffer with 2, 5 and 7, a hit at 4 moves 5 over 7 and
        // gives 2, 4 and 5.
        for (; index > 0 && into[index - 1].Distance > *distance; --index) into[index] = into[index - 1];
        Vector3 centre = origin + direction * *distance;
        Vector3 fromCore = centre - shape.ClosestInCore(centre);
        float length = glm::length(fromCore);
        // The normal points from the shape's core to the ball's centre. If the ball touches at its
        // start or its centre lies on the core, the reversed direction is used.
        into[index] = {&collider, shape.Closest(centre), length > 1e-6f && *distance > 0 ? fromCore / length : -direction, *distance};
    };
    Contacts::Current().ForEachNear(origin + offset * 0.5f, glm::abs(offset) * 0.5f + radius, layers, Includes(triggers), test);
    return into.first(count);
}

std::optional<RaycastHit> Physics::RaycastNearest(const Vector3& origin, const Vector3& direction, float maxDistance, std::uint32_t layers,
                                                  TriggerQuery triggers) {
    RaycastHit nearest;
    return Raycast(origin, direction, maxDistance, layers, {&nearest, 1}, triggers).empty() ? std::nullopt : std::optional(nearest);
}

}  // namespace Engine
