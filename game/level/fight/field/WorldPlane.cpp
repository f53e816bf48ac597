#include "engine/draw/Camera.h"
#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/types/Type.h"
#include "framework/core/scene/IWorldPlane.h"

namespace Entities::Level {

// Converts screen positions to points on the ground plane of this object.
class WorldPlane : public Engine::Component, public Utils::IWorldPlane {
public:
    static void Describe(Engine::TypeBuilder<WorldPlane>& type);
    // Returns the point on the plane at this screen position. Returns the origin of the world if the screen position is above the horizon.
    Engine::Vector3 ScreenToWorld(float x, float y) const override;

protected:
    void OnCreate() override;

private:
    Engine::Ref<Engine::Camera> _camera;
    Engine::Vector3 _normal{0, 1, 0};
    float _distance = 0;
};

void WorldPlane::OnCreate() {
    _normal = GetTransform().Rotation() * Engine::Vector3(0, 1, 0);
    _distance = -glm::dot(_normal, GetTransform().Position());
}

Engine::Vector3 WorldPlane::ScreenToWorld(float x, float y) const {
    constexpr float Parallel = 1e-6f;
    if (!_camera) return {0, 0, 0};
    Engine::Ray ray = _camera->ScreenToRay({x, y});
    float slope = glm::dot(ray.direction, _normal);
    float distance = std::abs(slope) < Parallel ? 0 : (-glm::dot(ray.origin, _normal) - _distance) / slope;
    return distance > 0 ? ray.origin + distance * ray.direction : Engine::Vector3(0, 0, 0);
}

void WorldPlane::Describe(Engine::TypeBuilder<WorldPlane>& type) { type.Field<&WorldPlane::_camera>(); }

}  // namespace Entities::Level
