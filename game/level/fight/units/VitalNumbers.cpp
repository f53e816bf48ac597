/*
 * Keeps a list of short-lived numbers and redraws them in each late frame. A request passes from
 * Show to SpawnVitalNumber, which either adds the value to a nearby number of the same kind or
 * appends a new entry. OnLateFrame ages the entries, removes those past their lifetime and lets
 * Draw rebuild the copies of one text object per kind. Height and size follow from the age alone,
 * so an entry stores no other state of its movement. Entries refer to their prefab by its index,
 * so _prefabs must keep its order while numbers exist.
 */
#include "game/level/fight/units/VitalNumbers.h"

#include "engine/draw/Camera.h"
#include "engine/draw/world/WorldText.h"
#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/objects/Instantiate.h"
#include "engine/tween/Ease.h"
#include "engine/types/Type.h"
#include "game/level/fight/pace/Clock.h"

namespace Entities::Level {

// Cuts digits off instead of rounding, and drops the sign. 9999 stays "9999", 10000 becomes "10K",
// and 9999999 is still "9999K".
std::string VitalNumberController::FormatDigits(std::int64_t number) {
    constexpr std::int64_t Threshold = 10000;
    constexpr std::string_view Suffixes[] = {"", "K", "M"};
    // Negates as an unsigned number, because the smallest 64-bit integer has no positive
    // counterpart and would overflow.
    std::uint64_t amount = number < 0 ? 0 - static_cast<std::uint64_t>(number) : static_cast<std::uint64_t>(number);
    std::size_t magnitude = 0;
    // Stops at the last suffix, so larger amounts only get longer: 12345678901 becomes "12345M".
    for (; amount >= Threshold && magnitude + 1 < std::size(Suffixes); ++magnitude) amount /= 1000;
    return fmt::format("{}{}", amount, Suffixes[magnitude]);
}

std::string VitalNumberController::TextOf(std::int64_t value) const {
    return value == 0 && !_word.IsEmpty() ? _word.ToString() : _prefix + FormatDigits(value);
}

// The time is capped at _riseDuration, so a number stays at its full height while it fades.
float VitalNumberController::HeightAfter(float seconds) const {
    return _rise * Engine::Evaluate(Engine::Ease::OutQuad, std::min(seconds, _riseDuration), _riseDuration);
}

// With the default durations, a number grows from 0.3 until 0.14 s, briefly overshooting 1 because
// of OutBack, keeps size 1 until 0.55 s and shrinks to 0 at 0.67 s.
float VitalNumberController::SizeAfter(float seconds) const {
    constexpr float Smallest = 0.3f;
    if (seconds < _growDuration) return Smallest + (1 - Smallest) * Engine::Evaluate(Engine::Ease::OutBack, seconds, _growDuration);
    if (seconds < _riseDuration) return 1;
    return 1 - Engine::Evaluate(Engine::Ease::InQuad, std::min(seconds - _riseDuration, _fadeDuration), _fadeDuration);
}

void VitalNumberSpawnerService::Show(int value, const Engine::Vector3& position, VitalNumberType type, bool jitter) {
    if (auto* service = Orvo::Core::AGame::Service<VitalNumberSpawnerService>()) service->SpawnVitalNumber(value, position, type, jitter);
}

// Returns -1 for a type without an entry. If a type is listed twice, the first entry is used.
int VitalNumberSpawnerService::FindKind(VitalNumberType type) const {
    auto found = std::ranges::find(_prefabs, type, &Prefab::type);
    return found == _prefabs.end() ? -1 : static_cast<int>(found - _prefabs.begin());
}

VitalNumberController* VitalNumberSpawnerService::GetPrefab(VitalNumberType type) const {
    int kind = FindKind(type);
    return kind < 0 ? nullptr : _prefabs[kind].prefab.Get();
}

// Returns the nearest number into which a new one can be merged, or null. If the limit is reached, the distance doesn't matter.
VitalNumberSpawnerService::Number* VitalNumberSpawnerService::FindNear(int kind, const Engine::Vector3& position) {
    bool isFull = Count() >= _maxCount;
    // Distances are compared squared, so 0.6 becomes 0.36 and no root is needed.
    float nearest = isFull ? std::numeric_limits<float>::max() : _mergeDistance * _mergeDistance;
    Number* found = nullptr;
    for (Number& number : _numbers) {
        if (number.kind != kind || (!isFull && number.age > _mergeDuration)) continue;
        // Measures from the hit and not from the drawn position, so the random offset has no
        // influence on merging.
        Engine::Vector3 offset = number.hitPosition - position;
        float squaredDistance = glm::dot(offset, offset);
        if (squaredDistance >= nearest) continue;
        nearest = squaredDistance;
        found = &number;
    }
    return found;
}

// Returns an offset of length _randomPositionRange in a random direction that is perpendicular to the view.
Engine::Vector3 VitalNumberSpawnerService::RandomOffset(const Engine::Vector3& position) const {
    Engine::Vector3 toCamera = _camera ? _camera->GetTransform().Position() - position : Engine::Vector3(0, 0, -1);
    // Ignores the sideways part of the view, as Draw does when it tilts the text.
    toCamera.x = 0;
    float distance = glm::length(toCamera);
    toCamera = distance > 1e-5f ? toCamera / distance : Engine::Vector3(0);
    Engine::Vector3 direction = Engine::Random::InsideUnitSphere();
    // Removes the part along the view, which would only move the number towards or away from the
    // camera.
    direction -= toCamera * glm::dot(toCamera, direction);
    // A direction almost parallel to the view leaves too little to scale up, so a sideways one
    // replaces it.
    if (glm::dot(direction, direction) < 1e-4f) direction = glm::cross(toCamera, Engine::Vector3(0, 1, 0));
    float length = glm::length(direction);
    return length > 1e-5f ? direction * (_randomPositionRange / length) : Engine::Vector3(0);
}

void VitalNumberSpawnerService::SpawnVitalNumber(int value, const Engine::Vector3& position, VitalNumberType type, bool jitter) {
    int kind = FindKind(type);
    VitalNumberController* prefab = kind < 0 ? nullptr : _prefabs[kind].prefab.Get();
    if (!prefab || !prefab->HasTextFor(value)) return;
    if (Number* near = FindNear(kind, position)) {
        // The older number keeps its age and place, so merging doesn't prolong its life. Hits of
        // 30 and 20 show 50. If the list is full and holds no number of this kind, the new value
        // is dropped.
        near->value += value;
        near->text = prefab->TextOf(near->value);
    } else if (Count() < _maxCount) {
        _numbers.push_back({kind, value, 0, position, jitter ? position + RandomOffset(position) : position, prefab->TextOf(value)});
    }
}

void VitalNumberSpawnerService::OnLateFrame() {
    float seconds = FrameSeconds();
    for (Number& number : _numbers) number.age += seconds;
    // Also removes numbers whose prefab is gone. Draw relies on this when it instantiates the
    // prefab of a kind that has numbers.
    std::erase_if(_numbers, [&](const Number& number) {
        const VitalNumberController* prefab = _prefabs[number.kind].prefab.Get();
        return !prefab || number.age >= prefab->Lifetime();
    });
    // Kinds without numbers are drawn too, because Draw must clear their copies from the last
    // frame.
    for (int i = 0; i < static_cast<int>(_prefabs.size()); ++i) Draw(_prefabs[i], i);
}

void VitalNumberSpawnerService::Draw(Prefab& kind, int index) {
    bool isSeen = std::ranges::find(_numbers, index, &Number::kind) != _numbers.end();
    if (!kind.instance && isSeen) kind.instance = &Engine::Instantiate(*kind.prefab, &GetObject());
    Engine::WorldText* text = kind.instance ? kind.instance->Text() : nullptr;
    if (!text) return;
    text->Copies.clear();
    if (!isSeen) return;
    // Tilts the text towards the camera without turning it sideways.
    if (_camera) {
        Engine::Vector3 forward = _camera->GetTransform().Forward();
        text->GetTransform().SetRotation(Engine::LookRotation({0, forward.y, forward.z}));
    }
    for (const Number& number : _numbers) {
        if (number.kind != index) continue;
        Engine::Vector3 position = number.position + Engine::Vector3(0, kind.instance->HeightAfter(number.age), 0);
        text->Copies.push_back({number.text, position, kind.instance->SizeAfter(number.age)});
    }
}

void VitalNumberController::Describe(Engine::TypeBuilder<VitalNumberController>& type) {
    using Self = VitalNumberController;
    type.Fields<&Self::_text, &Self::_prefix, &Self::_word, &Self::_rise>();
    // May be 0, because SizeAfter then skips the growing phase.
    type.Field<&Self::_growDuration>().AtLeast(0);
    type.Field<&Self::_riseDuration>().AtLeast(0.01f);
    type.Field<&Self::_fadeDuration>().AtLeast(0.01f);
}

void VitalNumberSpawnerService::Prefab::Describe(Engine::TypeBuilder<Prefab>& type) { type.Fields<&Prefab::type, &Prefab::prefab>(); }

void VitalNumberSpawnerService::Describe(Engine::TypeBuilder<VitalNumberSpawnerService>& type) {
    using Self = VitalNumberSpawnerService;
    type.Fields<&Self::_camera, &Self::_randomPositionRange, &Self::_maxCount, &Self::_mergeDistance, &Self::_mergeDuration, &Self::_prefabs>();
}

}  // namespace Entities::Level
