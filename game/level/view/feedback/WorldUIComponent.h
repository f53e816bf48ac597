#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "framework/economy/Fwd.h"
#include "game/level/fight/pooling/IPooledObject.h"

namespace Entities::Level {

// A UI element that follows a place in the world. WorldUIController provides it from a pool.
class WorldUIComponent : public Engine::Component, public IPooledObject {
public:
    void Initialize(Engine::Transform& place, float scale);
    // Returns the element to its pool.
    void Despawn() { _shouldDespawn.Dispatch(); }
    Engine::Signal<>& ShouldDespawnSignal() { return _shouldDespawn; }
    void OnSpawned() override { _shouldDespawn.RemoveAllListeners(); }
    void OnDespawned() override { _shouldDespawn.RemoveAllListeners(); }

    // Moves the element to the screen position of a place in the world.
    static void MoveTo(Engine::StageObject& element, const Engine::Transform& place);

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::Transform> _anchor;
    Engine::Signal<> _shouldDespawn;
};

// Shows the price to clear a place of the grid, and how much of it the player has.
class CellUnlockCostDisplay : public WorldUIComponent {
public:
    static void Describe(Engine::TypeBuilder<CellUnlockCostDisplay>& type);
    void SetUnlockCurrency(const Orvo::Currencies::CurrencyAmount& price, int owned);
    // Shows that the player can't pay yet.
    void ShowNotAffordable();

protected:
    void OnLateFrame() override;  // keeps the label readable if its place is at the edge of the screen

private:
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
    Engine::Ref<Engine::Text> _owned;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _payable;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _refused;
};

}  // namespace Entities::Level
