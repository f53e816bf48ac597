#pragma once

#include "framework/core/game/AService.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/stats/conditions/ABoolCondition.h"

namespace Engine {
class ParticleSystem;
}
namespace Orvo::Currencies {
class CurrencyPocket;
struct CurrencyChange;
}  // namespace Orvo::Currencies

namespace Entities::Level {

class ATowerDefinition;
class CellController;
class CellUnlockCostDisplay;
class GridController;
class PlayerAttachmentDefinition;
class RunInstance;
class TowerMerger;

// Lets the player clear the places that lie under rubble in some stages. He pays with the scrap that comes in while he fights, and
// finds a tower there, if the stage says so; bonuses to the build area clear the first ones. Who lets the game play itself has it done for him.
class CellUnlockController : public Orvo::Core::AService<CellUnlockController> {
public:
    static void Describe(Engine::TypeBuilder<CellUnlockController>& type);

    // Once the grid, its towers and the hero stand.
    void Initialize(RunInstance& run);
    void Terminate();

    // The first one that the player could pay now.
    CellController* AffordableCell() const;
    bool TryUnlock(CellController& cell);

protected:
    void OnFrame() override;

private:
    struct LockedCell {
        Engine::Ref<CellController> Cell;
        Engine::Ref<CellUnlockCostDisplay> Price;
    };
    Orvo::Currencies::CurrencyAmount Price() const;
    void Watch(bool watch);
    void OnMoneyChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { Refresh(); }
    void Refresh();
    void OnUnlockWanted(CellController& cell);
    int ClearedCount() const;
    void ClearByBonuses();
    void Clear(CellController& cell);
    void Release(CellController& cell);
    void BringBuriedTower(CellController& cell);
    ATowerDefinition* DrawBuriedTower() const;
    GridController* Grid() const;

    Engine::Ref<PlayerAttachmentDefinition> _income;  // brings the scrap while there is a use for it
    Engine::Ref<Engine::Transform> _incomePlace;
    Engine::Ref<TowerMerger> _towerMerger;
    Engine::Ref<Engine::ParticleSystem> _dust;

    std::shared_ptr<RunInstance> _run;
    std::vector<LockedCell> _locked;
    Engine::Ref<Orvo::Currencies::CurrencyPocket> _pocket;
};

// There is a place that could be cleared now.
class HasCellToUnlockCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override;
};

}  // namespace Entities::Level
