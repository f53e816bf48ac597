#include "framework/core/scene/CameraService.h"

#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/Time.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"

namespace Entities::Utils {

using Orvo::Core::AGame;

static const Engine::Described<CameraService> describedService;
static const Engine::Described<CameraShakeController> describedShake;

void CameraShakeController::Shake(float duration) {
    _shake = duration;
    SetEnabled(true);
}

void CameraShakeController::Shake(const CameraShakePreset& preset) {
    _swing = preset;
    _swings = 0;
    SetEnabled(true);
}

Engine::Matrix4 CameraShakeController::Swing() {
    Engine::Matrix4 moved(1);
    if (!_swing) return moved;
    float strength = std::pow(1 - _swing->Decay, std::floor(_swings)) * std::sin(_swings * glm::two_pi<float>());
    _swings += static_cast<float>(Engine::Time::FixedDelta()) * _swing->Speed;
    moved = glm::translate(moved, Engine::Vector3(_swing->ShakeAmount * strength, 0));
    moved = glm::rotate(moved, glm::radians(_swing->RotationAmount * strength), Engine::Vector3(0, 0, 1));
    if (_swings >= static_cast<float>(_swing->NumberOfShakes)) _swing.reset();
    return moved;
}

void CameraShakeController::OnFixedStep() {
    auto* camera = GetComponent<Engine::Camera>();
    if (camera) camera->ResetView();
    if (!camera || (_shake <= 0 && !_swing)) return SetEnabled(false);
    Engine::Matrix4 moved = Swing();
    constexpr float strength = 0.52f;
    if (_shake > 0) moved = glm::translate(moved, Engine::Random::OnUnitSphere() * _shake * strength);
    camera->SetView(moved * camera->View());
    _shake -= static_cast<float>(Engine::Time::FixedDelta());
}

void CameraShakeTrigger::Describe(Engine::TypeBuilder<CameraShakeTrigger>& type) {
    type.Field<&CameraShakeTrigger::Event>().FormerName("eventType");
    type.Field<&CameraShakeTrigger::Duration>().Between(0, 10);
}
static const Engine::Described<CameraShakeTrigger> describedTrigger;

void CameraShakePreset::Describe(Engine::TypeBuilder<CameraShakePreset>& type) {
    using Self = CameraShakePreset;
    type.Field<&Self::NumberOfShakes>().AtLeast(0);
    type.Fields<&Self::ShakeAmount, &Self::RotationAmount>();
    type.Field<&Self::Speed>().AtLeast(0.1f);
    type.Field<&Self::Decay>().Between(0, 1);
}

void CameraShakeEventTrigger::Describe(Engine::TypeBuilder<CameraShakeEventTrigger>& type) {
    type.Field<&CameraShakeEventTrigger::_shake>();
}
static const Engine::Described<CameraShakeEventTrigger> describedEventTrigger;

void CameraShakeEventTrigger::OnEnable() {
    AGame::GlobalEventAggregator().Register<CameraShakeEvent>({this, &CameraShakeEventTrigger::OnShake});
    AGame::GlobalEventAggregator().Register<CameraShakePresetEvent>({this, &CameraShakeEventTrigger::OnShakeWithPreset});
}

void CameraShakeEventTrigger::OnDisable() {
    AGame::GlobalEventAggregator().Unregister<CameraShakeEvent>({this, &CameraShakeEventTrigger::OnShake});
    AGame::GlobalEventAggregator().Unregister<CameraShakePresetEvent>({this, &CameraShakeEventTrigger::OnShakeWithPreset});
}

void CameraShakeEventTrigger::Shake(const CameraShakePreset& preset) const {
    if (auto* controller = GetComponent<CameraShakeController>()) controller->Shake(preset);
}

void CameraShakeTrigger::ShakeOn(EventType event) const {
    if (event != Event) return;
    if (auto* controller = AGame::Service<CameraShakeController>()) controller->Shake(Duration);
}

}  // namespace Entities::Utils
