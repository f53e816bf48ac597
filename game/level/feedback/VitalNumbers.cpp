/*
 * Shows short-lived numbers in the world. Show finds the service and hands over to
 * SpawnVitalNumber, which gets an instance of the type's prefab from the pool, turns it to the
 * camera, moves it aside on request and sets its text. The number goes back to the pool when its
 * animation ends. Without a service, a pool or an instance nothing is shown.
 */
#include "game/level/feedback/VitalNumbers.h"

#include "engine/draw/Camera.h"
#include "engine/draw/world/WorldText.h"
#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/tween/Sequence.h"
#include "engine/types/Type.h"
#include "game/level/pooling/LevelPools.h"

namespace Entities::Level {

std::string VitalNumberController::FormatDigits(std::int64_t number) {
    constexpr std::int64_t Threshold = 10000;
    constexpr std::string_view Suffixes[] = {"", "K", "M"};
    // The sign is dropped, so -50 gives 50. Subtracting as unsigned also works for the lowest
    // int64, whose positive value doesn't fit the signed type.
    std::uint64_t amount = number < 0 ? 0 - static_cast<std::uint64_t>(number) : static_cast<std::uint64_t>(number);
    std::size_t magnitude = 0;
    // Rounds down at each step: 19999 becomes 19K, 9999999 stays at 9999K and 10000000 becomes
    // 10M. Larger amounts keep the M.
    for (; amount >= Threshold && magnitude + 1 < std::size(Suffixes); ++magnitude) amount /= 1000;
    return fmt::format("{}{}", amount, Suffixes[magnitude]);
}

void VitalNumberController::SetValue(std::int64_t value) {
    // The word replaces the prefix too.
    if (_text) _text->Text = value == 0 && !_word.empty() ? _word : _prefix + FormatDigits(value);
}

Engine::Sequence* VitalNumberController::PlayAnimation() { return _lifetimeAnimation ? &_lifetimeAnimation->Play() : nullptr; }

void VitalNumberSpawnerService::Show(int value, const Engine::Vector3& position, VitalNumberType type, bool jitter) {
    if (auto* service = Orvo::Core::AGame::Service<VitalNumberSpawnerService>()) service->SpawnVitalNumber(value, position, type, jitter);
}

// If a type is listed twice, the first entry wins.
VitalNumberController* VitalNumberSpawnerService::GetPrefab(VitalNumberType type) const {
    for (const Prefab& entry : _prefabs) {
        if (entry.type == type) return entry.prefab.Get();
    }
    return nullptr;
}

void VitalNumberSpawnerService::SpawnVitalNumber(int value, const Engine::Vector3& position, VitalNumberType type, bool jitter) {
    VitalNumberController* prefab = GetPrefab(type);
    auto* number = _levelPools ? _levelPools->GetInstance(prefab, position, Engine::Quaternion(1, 0, 0, 0)) : nullptr;
    if (!number) return;
    // It leans towards the camera and doesn't turn to the side.
    Engine::Vector3 toCamera = _camera ? _camera->GetTransform().Position() - position : Engine::Vector3(0, 0, -1);
    toCamera.x = 0;
    float distance = glm::length(toCamera);
    // A camera at the same height and depth gives no direction, and the zero vector avoids a
    // division by zero.
    toCamera = distance > 1e-5f ? toCamera / distance : Engine::Vector3(0);
    if (distance > 1e-5f) number->GetTransform().SetRotation(Engine::LookRotation(-toCamera));
    if (jitter) {
        Engine::Vector3 aside = Engine::Random::InsideUnitSphere();
        // Removes the part along toCamera, so the shift is across it. If hardly anything is left,
        // the cross product gives a sideways direction instead.
        aside -= toCamera * glm::dot(toCamera, aside);
        if (glm::dot(aside, aside) < 1e-4f) aside = glm::cross(toCamera, Engine::Vector3(0, 1, 0));
        float length = glm::length(aside);
        // Only the direction is random; the distance is _randomPositionRange, 0.5 by default.
        if (length > 1e-5f) number->GetTransform().SetPosition(position + aside * (_randomPositionRange / length));
    }
    number->SetValue(value);
    Engine::Sequence* animation = number->PlayAnimation();
    Engine::Ref<LevelPools> pools = _levelPools;
    // Holds references that can be checked, because the pool or the number may be gone when the
    // animation ends.
    auto giveBack = [pools, number = Engine::Ref(number)] {
        if (pools && number) pools->ReturnInstance(number.Get());
    };
    if (animation) animation->OnComplete({number, giveBack});
    else giveBack();
}

void VitalNumberController::Describe(Engine::TypeBuilder<VitalNumberController>& type) {
    type.Field("lifetimeAnimation", &VitalNumberController::_lifetimeAnimation);
    type.Field("text", &VitalNumberController::_text);
    type.Field("prefix", &VitalNumberController::_prefix);
    type.Field("word", &VitalNumberController::_word);
}
static const Engine::Described<VitalNumberController> number;

void VitalNumberSpawnerService::Prefab::Describe(Engine::TypeBuilder<Prefab>& type) {
    type.Field("type", &Prefab::type);
    type.Field("prefab", &Prefab::prefab);
}

void VitalNumberSpawnerService::Describe(Engine::TypeBuilder<VitalNumberSpawnerService>& type) {
    type.Field("levelPools", &VitalNumberSpawnerService::_levelPools).FormerName("spawnPool");
    type.Field("camera", &VitalNumberSpawnerService::_camera);
    type.Field("randomPositionRange", &VitalNumberSpawnerService::_randomPositionRange);
    type.Field("prefabs", &VitalNumberSpawnerService::_prefabs);
}
static const Engine::Described<VitalNumberSpawnerService> service;

}  // namespace Entities::Level
