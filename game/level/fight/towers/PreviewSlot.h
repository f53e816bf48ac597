#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "game/level/fight/towers/ISlot.h"

namespace Entities::Level {

// A slot for a tower that moves between two cells. It follows a target position and tilts the tower in the direction of the movement.
class PreviewSlot : public Engine::Component, public ISlot {
public:
    static constexpr Level::Coords Nowhere{-1, -1};
    static void Describe(Engine::TypeBuilder<PreviewSlot>& type);

    void PlaceAt(const Engine::Vector3& position);  // moves the slot to this position at once, without an animation
    void SetTargetPosition(const Engine::Vector3& position) { _targetPosition = position; }

    Level::Coords Coords() const override { return Nowhere; }
    Engine::Transform& ContentParent() const override { return _contentParent ? *_contentParent : GetTransform(); }
    Orvo::VisualPresets::PrefabVisualID* TowerVisualID() const override { return _towerVisualID.Get(); }
    Engine::Vector3 SnapPosition() const override { return GetTransform().Position(); }
    TowerController* OccupiedTower() const override { return _occupiedTower.Get(); }
    void SetOccupiedTower(TowerController* tower) override;

protected:
    void OnFrame() override;

private:
    Engine::Ref<Engine::Transform> _contentParent;
    Engine::Ref<Orvo::VisualPresets::PrefabVisualID> _towerVisualID;
    float _smoothTime = 0.15f;
    float _tiltIntensity = 4;  // degrees of tilt for each world unit per second of speed
    float _maxTilt = 25;
    Engine::Vector3 _targetPosition{0, 0, 0};
    Engine::Vector3 _velocity{0, 0, 0};
    Engine::Ref<TowerController> _occupiedTower;
};

}  // namespace Entities::Level
