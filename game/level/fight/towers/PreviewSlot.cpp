/*
 * Moves a tower smoothly toward a target position and leans it according to its speed. PlaceAt
 * jumps to a position at once, while SetTargetPosition only changes the goal that OnFrame then
 * approaches.
 */
#include "game/level/fight/towers/PreviewSlot.h"

#include "engine/math/Angles.h"
#include "engine/math/SmoothDamp.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/visuals/VisualIDs.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/towers/TowerController.h"

namespace Entities::Level {

void PreviewSlot::PlaceAt(const Engine::Vector3& position) {
    // The target has to move along, or the next frame would pull the slot back toward the old one.
    GetTransform().SetPosition(_targetPosition = position);
    _velocity = {0, 0, 0};
}

void PreviewSlot::SetOccupiedTower(TowerController* tower) { _occupiedTower = tower; }

void PreviewSlot::OnFrame() {
    float delta = FrameSeconds();
    // An empty slot keeps its position and tilt, even if the target changes.
    if (!_occupiedTower || delta <= 0) return;
    constexpr float AnySpeed = std::numeric_limits<float>::infinity();
    GetTransform().SetPosition(Engine::SmoothDamp(GetTransform().Position(), _targetPosition, _velocity, _smoothTime, AnySpeed, delta));
    // With the default values, a speed of 5 tilts by 20 degrees, and from 6.25 on the tilt stays
    // at 25.
    auto tiltFor = [this](float speed) { return std::clamp(speed * _tiltIntensity, -_maxTilt, _maxTilt); };
    GetTransform().SetRotation(Engine::FromEuler({tiltFor(_velocity.z), 0, tiltFor(-_velocity.x)}));
}

void PreviewSlot::Describe(Engine::TypeBuilder<PreviewSlot>& type) {
    using Self = PreviewSlot;
    type.Fields<&Self::_contentParent, &Self::_towerVisualID>();
    type.Field<&Self::_smoothTime>().AtLeast(0);
    type.Field<&Self::_tiltIntensity>();
    type.Field<&Self::_maxTilt>().AtLeast(0);
}

}  // namespace Entities::Level
