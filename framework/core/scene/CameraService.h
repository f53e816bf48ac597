#pragma once

#include "engine/draw/CameraRig.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/game/AService.h"
#include "framework/core/game/Subscriptions.h"

namespace Entities::Utils {

// Registers the level's camera as a service. Must be on the same object as the camera.
class CameraService : public Orvo::Core::AService<CameraService> {
public:
    Engine::Camera* Camera() const { return GetComponent<Engine::Camera>(); }
};

// The parameters of a camera shake that swings back and forth and fades out.
struct CameraShakePreset {
    static void Describe(Engine::TypeBuilder<CameraShakePreset>& type);

    int NumberOfShakes = 3;
    Engine::Vector2 ShakeAmount{0.1f, 0.2f};  // greatest horizontal and vertical offset of the camera, in world units
    float RotationAmount = 0;                 // greatest rotation around the viewing direction, in degrees
    float Speed = 10;                         // swings per second
    float Decay = 0.4f;                       // fraction of the strength that is lost with each swing
};

// Shakes the virtual camera on the same object.
class CameraShakeController : public Orvo::Core::AService<CameraShakeController>, public Engine::ICameraRigExtension {
public:
    // Start a random shake that fades out over the duration, or a shake that swings as the preset defines. Both kinds can run at the same time, but a
    // new shake replaces an earlier one of its kind.
    void Shake(float duration = 1);
    void Shake(const CameraShakePreset& preset);
    void PostPipelineStageCallback(const Engine::CameraRigCamera& camera, Engine::CameraRigStage stage, Engine::CameraRigState& state,
                                   float deltaTime) override;

protected:
    void OnFixedStep() override;

private:
    void Swing();

    Engine::Vector3 _offset{0, 0, 0};  // in the camera's local space
    float _roll = 0;                   // in degrees
    float _shake = 0;                  // remaining seconds
    std::optional<CameraShakePreset> _swing;
    float _swings = 0;  // number of completed swings
};

// Shakes the camera at one chosen event of this component, such as when it is enabled.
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

// Events that shake the camera, so that the sender needn't find it. CameraShakeEvent uses the preset of the CameraShakeEventTrigger.
struct CameraShakeEvent : Orvo::Core::IEvent {};
struct CameraShakePresetEvent : Orvo::Core::IEvent {
    CameraShakePreset ShakePreset;
};

// Starts the shake of a CameraShakeEvent or CameraShakePresetEvent on the CameraShakeController of the same object.
class CameraShakeEventTrigger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CameraShakeEventTrigger>& type);

protected:
    void OnEnable() override;
    void OnDisable() override { _subscriptions.End(); }

private:
    void OnShake(const CameraShakeEvent&) { Shake(_shake); }
    void OnShakeWithPreset(const CameraShakePresetEvent& event) { Shake(event.ShakePreset); }
    void Shake(const CameraShakePreset& preset) const;

    CameraShakePreset _shake;
    Orvo::Core::Subscriptions _subscriptions;
};

}  // namespace Entities::Utils
