#pragma once

#include "engine/draw/Camera.h"
#include "framework/core/game/AService.h"

namespace Entities::Utils {

// Lets everyone find the camera of the level, which stands on the same object.
class CameraService : public Orvo::Core::AService<CameraService> {
public:
    static void Describe(Engine::TypeBuilder<CameraService>&) {}
    Engine::Camera* Camera() const { return GetComponent<Engine::Camera>(); }
};

// Shakes the view of that camera; the camera itself stands still.
class CameraShakeController : public Orvo::Core::AService<CameraShakeController> {
public:
    static void Describe(Engine::TypeBuilder<CameraShakeController>&) {}
    // In place of what is left of the last shake.
    void Shake(float duration = 1);

protected:
    void OnFixedStep() override;

private:
    float _shake = 0;  // seconds left
};

// Starts a shake at one moment of its own life.
class CameraShakeTrigger : public Engine::Component {
public:
    enum class EventType { OnEnable = 0, OnStart = 1, OnDisable = 2, OnDestroy = 3 };

    static void Describe(Engine::TypeBuilder<CameraShakeTrigger>& type);

    EventType Event = EventType::OnEnable;
    float Duration = 0.2f;

protected:
    void OnEnable() override { ShakeOn(EventType::OnEnable); }
    void OnStart() override { ShakeOn(EventType::OnStart); }
    void OnDisable() override { ShakeOn(EventType::OnDisable); }
    void OnDestroy() override { ShakeOn(EventType::OnDestroy); }

private:
    void ShakeOn(EventType event) const;
};

}  // namespace Entities::Utils
