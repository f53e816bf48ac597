#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/types/TypeFwd.h"
#include "game/level/fight/pooling/IPooledObject.h"

namespace Engine {
class Text;
}
namespace Orvo::Currencies {
class CurrencyAmount;
class CurrencyDisplay;
}  // namespace Orvo::Currencies
namespace Orvo::StateControls {
class AToggleableBehaviour;
}
namespace Orvo::Tweening {
class TweenAnimationController;
}

namespace Entities::Level {

// An element of the interface that stays at a place in the world, for whoever has taken it from WorldUIController.
class WorldUIComponent : public Engine::Component, public IPooledObject {
public:
    void Initialize(Engine::Transform& place, float scale);
    // Back to its pool.
    void Despawn() { _shouldDespawn.Dispatch(); }
    Engine::Signal<>& ShouldDespawnSignal() { return _shouldDespawn; }
    void OnSpawned() override { _shouldDespawn.RemoveAllListeners(); }
    void OnDespawned() override { _shouldDespawn.RemoveAllListeners(); }

    // Moves an element to where a place of the world is seen.
    static void Follow(Engine::StageObject& element, const Engine::Transform& place);

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::Transform> _place;
    Engine::Signal<> _shouldDespawn;
};

// What it costs to clear a place of the grid, and how much of that is there.
class CellUnlockCostDisplay : public WorldUIComponent {
public:
    static void Describe(Engine::TypeBuilder<CellUnlockCostDisplay>& type);
    void SetUnlockCurrency(const Orvo::Currencies::CurrencyAmount& price, int owned);
    // It can't be paid yet.
    void Refuse();

protected:
    void OnLateFrame() override;  // it can be read also where its place lies at the edge of the screen

private:
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
    Engine::Ref<Engine::Text> _owned;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _payable;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _refused;
};

}  // namespace Entities::Level
