#pragma once

#include "engine/physics/Collider.h"

namespace Entities::Level {

// Stands on volumes round the arena: a shot that has missed ends there, without a sign.
class WorldProjectileBound : public Engine::Component, public Engine::IContactListener {
protected:
    void OnTriggerEnter(Engine::Collider& own, Engine::Collider& other) override;
    void OnCollisionEnter(Engine::Collider& own, Engine::Collider& other) override { OnTriggerEnter(own, other); }
};

// The same for enemies: one that has got out of the world dies there, or nobody could ever win.
class WorldEnemyBound : public Engine::Component, public Engine::IContactListener {
protected:
    bool WantsStay() const override { return true; }
    void OnTriggerStay(Engine::Collider& own, Engine::Collider& other) override;
};

// Stands on volumes that enemies go round: whoever gets into one is pushed out along the ground, and slides past it.
class WorldEnemyBlocker : public Engine::Component, public Engine::IContactListener {
protected:
    bool WantsStay() const override { return true; }
    void OnTriggerStay(Engine::Collider& own, Engine::Collider& other) override;
};

}  // namespace Entities::Level
