#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "framework/core/scene/IWorldPlane.h"

namespace Engine {
class Camera;
}

namespace Entities::Level {

// Converts screen positions to points on the ground plane of this object.
class WorldPlane : public Engine::Component, public Utils::IWorldPlane {
public:
    static void Describe(Engine::TypeBuilder<WorldPlane>& type);
    // Returns the origin of the world if the point is above the horizon.
    Engine::Vector3 ScreenToWorld(float x, float y) const override;

protected:
    void OnCreate() override;

private:
    Engine::Ref<Engine::Camera> _camera;
    Engine::Vector3 _normal{0, 1, 0};
    float _distance = 0;
};

}  // namespace Entities::Level
