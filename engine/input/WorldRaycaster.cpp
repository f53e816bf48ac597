/*
 * Finds the world object under a screen position. HitAt casts a ray from the camera of one enabled
 * raycaster after another until an object on a layer of its EventMask is hit.
 */
#include "engine/input/WorldRaycaster.h"

#include "engine/draw/Camera.h"
#include "engine/physics/Physics.h"
#include "engine/types/Type.h"

namespace Engine {

static std::vector<WorldRaycaster*> activeRaycasters;

void WorldRaycaster::OnEnable() {
    activeRaycasters.push_back(this);
    constexpr int Layers = 32;
    for (int layer = 0; IsolatesLayers && layer < Layers; ++layer) {
        // Includes the layer itself, so its objects don't collide with each other either.
        for (int other = 0; (EventMask >> layer & 1) && other < Layers; ++other) Physics::SetLayersCollide(layer, other, false);
    }
}
void WorldRaycaster::OnDisable() { std::erase(activeRaycasters, this); }

StageObject* WorldRaycaster::HitAt(const Vector2& position) {
    // The raycaster that was enabled first wins, even if a later camera sees a nearer object.
    for (const WorldRaycaster* raycaster : activeRaycasters) {
        auto* camera = raycaster->GetComponent<Camera>();
        if (!camera) continue;
        Ray ray = camera->ScreenToRay(position);
        auto hit = Physics::RaycastNearest(ray.origin, ray.direction, camera->FarPlane(), raycaster->EventMask, TriggerQuery::Collide);
        if (hit) return &hit->Collider->GetObject();
    }
    return nullptr;
}

void WorldRaycaster::Describe(TypeBuilder<WorldRaycaster>& type) { type.Fields<&WorldRaycaster::EventMask, &WorldRaycaster::IsolatesLayers>(); }

}  // namespace Engine
