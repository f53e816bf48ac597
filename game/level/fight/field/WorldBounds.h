#pragma once

#include "engine/physics/Collider.h"

namespace Entities::Level {

// Ends projectiles that leave the arena, without particles. Must be placed on colliders around the arena.
class WorldProjectileBound : public Engine::Component, public Engine::IContactListener {
protected:
    void OnTriggerEnter(Engine::Collider& ownCollider, Engine::Collider& other) override;
    void OnCollisionEnter(Engine::Collider& ownCollider, Engine::Collider& other) override { OnTriggerEnter(ownCollider, other); }
};

// Kills enemies that leave the arena, because the level could never be won otherwise.
class WorldEnemyBound : public Engine::Component, public Engine::IContactListener {
protected:
    bool WantsStay() const override { return true; }
    void OnTriggerStay(Engine::Collider& ownCollider, Engine::Collider& other) override;
};

// Pushes enemies out of its collider along the ground, so that they slide past it.
class WorldEnemyBlocker : public Engine::Component, public Engine::IContactListener {
protected:
    bool WantsStay() const override { return true; }
    void OnTriggerStay(Engine::Collider& ownCollider, Engine::Collider& other) override;
};

}  // namespace Entities::Level
