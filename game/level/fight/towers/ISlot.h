#pragma once

#include "engine/math/Vector.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

using Coords = glm::ivec2;

// A place for a tower: a cell of the grid, or a slot that moves.
class ISlot {
public:
    virtual ~ISlot() = default;
    virtual Level::Coords Coords() const = 0;
    virtual Engine::Transform& ContentParent() const = 0;
    virtual bool UseVisualCenter() const { return false; }
    virtual Orvo::VisualPresets::PrefabVisualID* TowerVisualID() const { return nullptr; }
    virtual Engine::Vector3 SnapPosition() const = 0;
    virtual TowerController* OccupiedTower() const = 0;
    virtual void SetOccupiedTower(TowerController* tower) = 0;
};

}  // namespace Entities::Level
