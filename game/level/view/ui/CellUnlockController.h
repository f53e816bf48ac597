#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/AService.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Entities::Level {

class ATowerDefinition;
class CellController;
class CellUnlockCostDisplay;
class GridController;
class PlayerAttachmentDefinition;
class RunInstance;
class TowerMerger;

// Lets the player clear places that are covered with rubble in some stages. The player pays with scrap, which is earned during the battle. The stage
// may define towers that are found in cleared places. Bonuses to the build area clear the first places for free. In auto play, places are cleared
// automatically.
class CellUnlockController : public Orvo::Core::AService<CellUnlockController> {
public:
    static void Describe(Engine::TypeBuilder<CellUnlockController>& type);

    // Starts the controller for a run. Must be called when the grid, its towers and the hero are ready.
    void Initialize(RunInstance& run);
    void Terminate();

    // Returns the first locked place if the player can pay for it now, otherwise null.
    CellController* AffordableCell() const;
    bool TryUnlock(CellController& cell);
    // Dispatched after a place was cleared and its tower was found.
    Orvo::Utils::SafeSignal<> PlaceCleared;

protected:
    void OnFrame() override;

private:
    struct LockedCell {
        Engine::Ref<CellController> Cell;
        Engine::Ref<CellUnlockCostDisplay> Price;
    };
    Orvo::Currencies::CurrencyAmount Price() const;
    void Refresh();
    void OnUnlockWanted(CellController& cell);
    int ClearedCount() const;
    void ClearByBonuses();
    void Clear(CellController& cell);
    void RemoveLock(CellController& cell);
    void RaiseBuriedTower(CellController& cell);
    ATowerDefinition* DrawBuriedTower() const;
    GridController* Grid() const;

    Engine::Ref<PlayerAttachmentDefinition> _income;  // earns scrap while there are places to clear
    Engine::Ref<Engine::Transform> _incomePlace;
    Engine::Ref<TowerMerger> _towerMerger;
    Orvo::Localization::EngineLocalizedString _mergeMessage;
    Engine::Ref<Engine::ParticleSystem> _dust;

    std::shared_ptr<RunInstance> _run;
    std::vector<LockedCell> _lockedCells;
    Engine::Ref<Orvo::Currencies::CurrencyPocket> _pocket;
};

}  // namespace Entities::Level
