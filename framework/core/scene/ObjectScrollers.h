#pragma once

#include "engine/objects/StageObject.h"

// Scenery that scrolls endlessly. Animations can change the speed.
namespace Entities::Utils {

// Moves a row of tiles. A tile that leaves the row at the front is placed at the back.
class TileScrollController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TileScrollController>& type);

    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }
    // Places the tiles side by side, centred on this object.
    void ResetPositions();

    std::vector<Engine::Ref<Engine::Transform>> Tiles;
    Engine::Vector3 MoveDirection{0, 0, 0};
    float TileSize = 10;

protected:
    void OnFrame() override;

private:
    float _speed = 5;
};

class ABaseObjectScroller : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ABaseObjectScroller>& type);

    float Speed() const { return _speed; }
    virtual void SetSpeed(float speed) { _speed = speed; }

private:
    float _speed = 1;
};

// Moves objects in one direction. An object that is farther than MaxDistance from this object is moved back by MaxDistance.
class StageObjectScroller : public ABaseObjectScroller {
public:
    static void Describe(Engine::TypeBuilder<StageObjectScroller>& type);
    float FinalSpeed() const { return Speed() * Multiplier; }

    float Multiplier = 1;
    std::vector<Engine::Ref<Engine::Transform>> Targets;
    Engine::Vector3 MoveDirection{0, 0, 1};
    float MaxDistance = 10;

protected:
    void OnFrame() override;
};

// Controls several scrollers at once: sets their speed to its own speed.
class MultiObjectScroller : public ABaseObjectScroller {
public:
    static void Describe(Engine::TypeBuilder<MultiObjectScroller>& type);
    void SetSpeed(float speed) override;

    std::vector<Engine::Ref<ABaseObjectScroller>> Children;

protected:
    void OnCreate() override { SetSpeed(Speed()); }
};

}  // namespace Entities::Utils
