#include "framework/core/scene/CameraService.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/Time.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"

namespace Entities::Utils {

static const Engine::Described<CameraService> describedService;
static const Engine::Described<CameraShakeController> describedShake;

void CameraShakeController::Shake(float duration) {
    _shake = duration;
    SetEnabled(true);
}

void CameraShakeController::OnFixedStep() {
    auto* camera = GetComponent<Engine::Camera>();
    if (camera) camera->ResetView();
    if (!camera || _shake <= 0) return SetEnabled(false);
    constexpr float strength = 0.52f;
    camera->SetView(glm::translate(Engine::Matrix4(1), Engine::Random::OnUnitSphere() * _shake * strength) * camera->View());
    _shake -= static_cast<float>(Engine::Time::FixedDelta());
}

void CameraShakeTrigger::Describe(Engine::TypeBuilder<CameraShakeTrigger>& type) {
    type.Field("event", &CameraShakeTrigger::Event).FormerName("eventType");
    type.Field("duration", &CameraShakeTrigger::Duration);
}
static const Engine::Described<CameraShakeTrigger> describedTrigger;

void CameraShakeTrigger::ShakeOn(EventType event) const {
    if (event != Event) return;
    if (auto* controller = Orvo::Core::AGame::Service<CameraShakeController>()) controller->Shake(Duration);
}

}  // namespace Entities::Utils
