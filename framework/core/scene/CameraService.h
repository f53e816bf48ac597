#pragma once

#include "engine/draw/CameraRig.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/game/AService.h"
#include "framework/core/game/Subscriptions.h"

namespace Entities::Utils {

// Lets everyone find the camera of the level, which stands on the same object.
class CameraService : public Orvo::Core::AService<CameraService> {
public:
    Engine::Camera* Camera() const { return GetComponent<Engine::Camera>(); }
};

// How a view swings to and fro, weaker each time.
struct CameraShakePreset {
    static void Describe(Engine::TypeBuilder<CameraShakePreset>& type);

    int NumberOfShakes = 3;
    Engine::Vector2 ShakeAmount{0.1f, 0.2f};  // to the side and up
    float RotationAmount = 0;                 // degrees
    float Speed = 10;                         // shakes in a second
    float Decay = 0.4f;                       // the part that each loses of the one before it
};

// Shakes the virtual camera on its object.
class CameraShakeController : public Orvo::Core::AService<CameraShakeController>, public Engine::ICameraRigExtension {
public:
    // In place of what is left of the last shake.
    void Shake(float duration = 1);
    void Shake(const CameraShakePreset& preset);
    void PostPipelineStageCallback(const Engine::CameraRigCamera& camera, Engine::CameraRigStage stage, Engine::CameraRigState& state, float deltaTime) override;

protected:
    void OnFixedStep() override;

private:
    void Swing();

    Engine::Vector3 _offset{0, 0, 0};  // as the camera sees it
    float _roll = 0;                   // degrees
    float _shake = 0;  // seconds left
    std::optional<CameraShakePreset> _swing;
    float _swings = 0;  // so far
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

// Shake whichever camera listens, as it is set up to or in a way of one's own. Nobody needs to know where it is.
struct CameraShakeEvent : Orvo::Core::IEvent {};
struct CameraShakePresetEvent : Orvo::Core::IEvent {
    CameraShakePreset ShakePreset;
};

// Stands beside a CameraShakeController and answers these events.
class CameraShakeEventTrigger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CameraShakeEventTrigger>& type);

protected:
    void OnEnable() override;
    void OnDisable() override { _heard.End(); }

private:
    void OnShake(const CameraShakeEvent&) { Shake(_shake); }
    void OnShakeWithPreset(const CameraShakePresetEvent& event) { Shake(event.ShakePreset); }
    void Shake(const CameraShakePreset& preset) const;

    CameraShakePreset _shake;
    Orvo::Core::Subscriptions _heard;
};

}  // namespace Entities::Utils
