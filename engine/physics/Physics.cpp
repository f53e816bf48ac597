#include "engine/physics/Physics.h"

#include "engine/physics/Contacts.h"

namespace Engine {

namespace {

bool Includes(TriggerQuery triggers) {
    return triggers == TriggerQuery::UseGlobal ? Physics::QueriesHitTriggers : triggers == TriggerQuery::Collide;
}

}  // namespace

void Physics::Step(float seconds) { Contacts::Current().Step(seconds); }
void Physics::SetLayersMeet(int a, int b, bool meet) { Contacts::Current().SetLayersMeet(a, b, meet); }

Physics::Colliders Physics::Overlap(const Shape& shape, std::uint32_t layers, Colliders into, TriggerQuery triggers) {
    std::size_t count = 0;
    Contacts::Current().Near(shape.centre, shape.Extent(), layers, Includes(triggers), [&](Collider& collider, const Shape& other) {
        if (count < into.size() && shape.Touches(other)) into[count++] = &collider;
    });
    return into.first(count);
}

Physics::Hits Physics::SphereCast(const Vector3& origin, const Vector3& direction, float radius, float maxDistance, std::uint32_t layers,
                                  Hits into, TriggerQuery triggers) {
    std::size_t count = 0;
    Vector3 way = direction * std::min(maxDistance, 10000.0f);
    Contacts::Current().Near(origin + way * 0.5f, glm::abs(way) * 0.5f + radius, layers, Includes(triggers), [&](Collider& collider, const Shape& shape) {
        std::optional<float> distance = count < into.size() ? FlyInto(shape, origin, direction, radius, maxDistance) : std::nullopt;
        if (!distance) return;
        Vector3 centre = origin + direction * *distance;
        Vector3 point = shape.Closest(centre);
        Vector3 away = centre - shape.ClosestInCore(centre);
        float length = glm::length(away);
        into[count++] = {&collider, point, length > 1e-6f && *distance > 0 ? away / length : -direction, *distance};
    });
    return into.first(count);
}

std::optional<RaycastHit> Physics::RaycastNearest(const Vector3& origin, const Vector3& direction, float maxDistance, std::uint32_t layers,
                                                  TriggerQuery triggers) {
    std::array<RaycastHit, 64> buffer;
    Hits hits = Raycast(origin, direction, maxDistance, layers, buffer, triggers);
    if (hits.empty()) return std::nullopt;
    return *std::ranges::min_element(hits, {}, &RaycastHit::Distance);
}

}  // namespace Engine
