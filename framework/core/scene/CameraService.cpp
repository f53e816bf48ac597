/*
 * Computes camera shakes in fixed steps and applies them when the camera rig reaches its noise
 * stage. Shake stores the parameters and enables the controller, OnFixedStep turns them into an
 * offset and a roll, and the rig callback adds these to the camera state. CameraShakeTrigger finds
 * the controller as a service, whereas CameraShakeEventTrigger uses the one on its own object.
 */
#include "framework/core/scene/CameraService.h"

#include <glm/gtc/constants.hpp>

#include "engine/Time.h"
#include "engine/content/AssetReview.h"
#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"

namespace Entities::Utils {

using Orvo::Core::AGame;

void CameraShakeController::Shake(float duration) {
    _shake = duration;
    SetEnabled(true);
}

void CameraShakeController::Shake(const CameraShakePreset& preset) {
    _swing = preset;
    _swings = 0;
    SetEnabled(true);
}

void CameraShakeController::Swing() {
    // The strength drops after each full swing, and the sine moves the camera within it. With a
    // Decay of 0.4, 1.25 swings give 0.6 * 1 = 0.6.
    float strength = std::pow(1 - _swing->Decay, std::floor(_swings)) * std::sin(_swings * glm::two_pi<float>());
    _offset = Engine::Vector3(_swing->ShakeAmount * -strength, 0);
    _roll = _swing->RotationAmount * -strength;
    _swings += static_cast<float>(Engine::Time::FixedDelta()) * _swing->Speed;
    if (_swings >= static_cast<float>(_swing->NumberOfShakes)) _swing.reset();
}

void CameraShakeController::OnFixedStep() {
    // Cleared before the check below, so that the camera doesn't stay displaced once the
    // controller is disabled.
    _offset = Engine::Vector3(0);
    _roll = 0;
    if (_shake <= 0 && !_swing) return SetEnabled(false);
    // Must come before the random shake, because Swing overwrites the offset and the random part
    // is added to it.
    if (_swing) Swing();
    constexpr float strength = 0.52f;
    // The remaining seconds also set the strength, so a longer shake starts stronger: 1 second
    // left gives an offset of length 0.52, half a second 0.26.
    if (_shake > 0) _offset += Engine::Random::OnUnitSphere() * _shake * strength;
    _shake -= static_cast<float>(Engine::Time::FixedDelta());
}

void CameraShakeController::PostPipelineStageCallback(const Engine::CameraRigCamera&, Engine::CameraRigStage stage, Engine::CameraRigState& state,
                                                      float) {
    if (stage != Engine::CameraRigStage::Noise) return;
    // Uses the orientation before the roll is added, so the roll doesn't turn the offset.
    state.positionCorrection += state.rawOrientation * _offset;
    state.rawOrientation = state.rawOrientation * Engine::FromEuler({0, 0, _roll});
}

void CameraShakeTrigger::Describe(Engine::TypeBuilder<CameraShakeTrigger>& type) {
    type.Field<&CameraShakeTrigger::Event>().FormerName("eventType");
    type.Field<&CameraShakeTrigger::Duration>().Between(0, 10);
}

void CameraShakePreset::Describe(Engine::TypeBuilder<CameraShakePreset>& type) {
    using Self = CameraShakePreset;
    type.Field<&Self::NumberOfShakes>().AtLeast(0);
    type.Fields<&Self::ShakeAmount, &Self::RotationAmount>();
    type.Field<&Self::Speed>().AtLeast(0.1f);
    type.Field<&Self::Decay>().Between(0, 1);
}

void CameraShakeEventTrigger::Describe(Engine::TypeBuilder<CameraShakeEventTrigger>& type) { type.Field<&CameraShakeEventTrigger::_shake>(); }
static const Engine::Described<CameraService, CameraShakeController> described;
static const Engine::NeedsComponent<CameraShakeEventTrigger, CameraShakeController> triggerNeedsShake;

void CameraShakeEventTrigger::OnEnable() {
    _subscriptions.ListenToEvent<CameraShakeEvent>({this, &CameraShakeEventTrigger::OnShake});
    _subscriptions.ListenToEvent<CameraShakePresetEvent>({this, &CameraShakeEventTrigger::OnShakeWithPreset});
}

void CameraShakeEventTrigger::Shake(const CameraShakePreset& preset) const {
    if (auto* controller = GetComponent<CameraShakeController>()) controller->Shake(preset);
}

void CameraShakeTrigger::ShakeOn(EventType event) const {
    if (event != Event) return;
    if (auto* controller = AGame::Service<CameraShakeController>()) controller->Shake(Duration);
}

}  // namespace Entities::Utils
