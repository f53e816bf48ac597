/*
 * Lets the player clear the locked cells of the grid and raises a buried tower from each. A cell
 * is cleared by payment, by a bonus, or by auto play, which pays too; all of them end in Clear.
 * The list _lockedCells is the shared state: its size gives the number of cleared cells, and that
 * gives the price of the next one. Initialize fills the list for a run, and Terminate empties it
 * and detaches what the run was given.
 */
#include "game/level/view/ui/CellUnlockController.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/ui/widgets/toasts/AInGameNotification.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/PlayerVariables.h"
#include "game/level/fight/towers/TowerChanceTable.h"
#include "game/level/fight/towers/TowerKinds.h"
#include "game/level/fight/towers/TowerMerger.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/towers/grid/BonusHexPricingDefinition.h"
#include "game/level/fight/units/PlayerAttachments.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/view/feedback/WorldUIComponent.h"
#include "game/level/view/feedback/WorldUIController.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyAmount;
using Orvo::Currencies::ICurrencyManager;

GridController* CellUnlockController::Grid() const { return CurrentLevel::Get<GridController>(); }

void CellUnlockController::Initialize(RunInstance& run) {
    // Drops the locks and the income of a previous run, so Initialize can be called again.
    Terminate();
    _run = run.shared_from_this();
    auto* wallet = AGame::Service<ICurrencyManager>();
    if (!Grid() || !wallet) return;
    // Merges two towers whose merge was interrupted when the game ended.
    for (const auto& tower : std::vector(Grid()->CurrentTowers())) {
        // The loop goes over a copy, because a merge can change the grid's own list of towers. It
        // stops after the first merge.
        if (_towerMerger && tower && _towerMerger->TryMerge(*tower)) break;
    }
    auto* labels = AGame::Service<WorldUIController>();
    for (const auto& cell : Grid()->CellControllers()) {
        if (!cell->Cell() || cell->IsUnlocked()) continue;
        _lockedCells.push_back({cell, labels ? labels->GetCellUnlockDisplay(cell->UnlockCostPosition(), 1) : nullptr});
        cell->UnlockWanted().AddListener({this, &CellUnlockController::OnUnlockWanted});
    }
    // Without a defined price, _pocket stays null. Refresh then does nothing and AffordableCell
    // returns null, while bonuses can still clear cells.
    if (_lockedCells.empty() || !Price().IsDefined()) return;
    auto* attachments = run.Player() ? run.Player()->AttachmentsManager() : nullptr;
    if (attachments && _income) attachments->AddAttachment(_income.Get(), _incomePlace.Get(), true);
    _pocket = wallet->GetCurrencyPocket(Price().Definition());
    _pocket->SignalOnCurrencyChange.AddListener({this, &CellUnlockController::Refresh});
    Refresh();
}

// RemoveLock erases the entry, so the loop ends; an entry whose cell is gone is just popped. _run
// is reset last, because RemoveLock needs it to detach the income from the player.
void CellUnlockController::Terminate() {
    _pocket = nullptr;
    while (!_lockedCells.empty()) {
        if (_lockedCells.back().Cell) RemoveLock(*_lockedCells.back().Cell);
        else _lockedCells.pop_back();
    }
    _run = nullptr;
}

int CellUnlockController::ClearedCount() const {
    AStageDefinition* stage = _run ? _run->LevelContext().StageDefinition() : nullptr;
    // With 10 bonus cells and 7 still locked, 3 are cleared. The result is never negative, even if
    // the grid has more locked cells than the stage names.
    return stage ? std::max(stage->BonusCells() - static_cast<int>(_lockedCells.size()), 0) : 0;
}

// Returns the price for clearing a place. It is the same for all remaining places, and rises with each cleared place.
CurrencyAmount CellUnlockController::Price() const {
    GameplayGlobalData* settings = GameplayGlobalData::Instance();
    auto* pricing = settings ? settings->BonusHexPricingDefinition.Get() : nullptr;
    // Counts from 1: after 3 cleared places, this is the price of the fourth.
    return pricing ? pricing->GetPriceForBonusHex(ClearedCount() + 1) : CurrencyAmount();
}

void CellUnlockController::Refresh() {
    if (_lockedCells.empty() || !_pocket) return;
    CurrencyAmount price = Price();
    for (const LockedCell& locked : _lockedCells) {
        if (locked.Price) locked.Price->SetUnlockCurrency(price, static_cast<int>(_pocket->Value()));
        if (locked.Cell) locked.Cell->SetUnlockAvailable(_pocket->Value() >= price.ExactValue());
    }
}

// Because all cells cost the same, checking one price is enough, and the first locked cell is as
// good as another.
CellController* CellUnlockController::AffordableCell() const {
    bool canPay = !_lockedCells.empty() && _pocket && _pocket->Value() >= Price().ExactValue();
    return canPay ? _lockedCells.front().Cell.Get() : nullptr;
}

void CellUnlockController::OnFrame() {
    LevelStateController* states = _lockedCells.empty() ? nullptr : CurrentLevel::States();
    // Waits for the battle, because the player gets kept cards when it starts. They decide which tower is found first.
    if (!states || states->CurrentStateType() != LevelStateType::Battle) return;
    // Bonuses go first, so that auto play doesn't pay for a cell that would be free. Auto play
    // then clears at most one cell per frame.
    ClearByBonuses();
    auto* automatic = AGame::Service<AutoPlayManager>();
    bool isAutoPlaying = automatic && automatic->IsAutoPlayActiveForCurrentRun();
    CellController* cell = isAutoPlaying ? AffordableCell() : nullptr;
    if (cell) TryUnlock(*cell);
}

void CellUnlockController::OnUnlockWanted(CellController& cell) {
    if (TryUnlock(cell)) return;
    auto locked = std::ranges::find(_lockedCells, &cell, &LockedCell::Cell);
    if (locked != _lockedCells.end() && locked->Price) locked->Price->ShowNotAffordable();
}

// The cell is unlocked inside the purchase, and Clear runs only after TryBuy has succeeded. A cell
// that is already unlocked is refused before anything is paid.
bool CellUnlockController::TryUnlock(CellController& cell) {
    if (!cell.Cell() || cell.IsUnlocked() || _lockedCells.empty()) return false;
    auto unlock = [&] {
        cell.Cell()->SetUnlocked(true);
        return true;
    };
    if (!Orvo::Currencies::TryBuy({Price()}, unlock)) return false;
    Clear(cell);
    return true;
}

void CellUnlockController::ClearByBonuses() {
    PlayerVariables* player = !_lockedCells.empty() ? CurrentLevel::Variables() : nullptr;
    // The bonus is a total, not an addition to the paid cells: with a value of 3 and 2 cells
    // already cleared, one more is cleared. The variables are read again for each cell, since
    // Clear shortens the list.
    while (player && !_lockedCells.empty() && _lockedCells.front().Cell && ClearedCount() < player->BuildArea().CurrentValue()) {
        CellController& cell = *_lockedCells.front().Cell;
        cell.Cell()->SetUnlocked(true);
        Clear(cell);
    }
}

void CellUnlockController::Clear(CellController& cell) {
    // Removed first, because the drawing of the tower and the new price both depend on how many
    // cells are still locked. The signal comes last, when the tower and the prices are up to date.
    RemoveLock(cell);
    HitParticles::Spawn(_dust.Get(), cell.SnapPosition());
    RaiseBuriedTower(cell);
    Refresh();
    PlaceCleared.Dispatch();
}

void CellUnlockController::RemoveLock(CellController& cell) {
    auto locked = std::ranges::find(_lockedCells, &cell, &LockedCell::Cell);
    if (locked == _lockedCells.end()) return;
    // Copied before the erase, which invalidates the iterator.
    Engine::Ref<CellUnlockCostDisplay> price = locked->Price;
    _lockedCells.erase(locked);
    cell.SetUnlockAvailable(false);
    if (price) price->Despawn();
    // The income is for clearing cells, so it is detached only with the last lock.
    auto* attachments = _lockedCells.empty() && _run && _run->Player() ? _run->Player()->AttachmentsManager() : nullptr;
    if (attachments && _income) attachments->RemoveAttachment(*_income);
}

void CellUnlockController::RaiseBuriedTower(CellController& cell) {
    TowersManager* towers = CurrentLevel::Get<TowersManager>();
    ATowerDefinition* buriedTower = towers ? DrawBuriedTower() : nullptr;
    TowerController* tower = buriedTower ? towers->TrySpawnTower(*buriedTower, &cell) : nullptr;
    bool merges = tower && _towerMerger && _towerMerger->TryMerge(*tower);
    if (merges) Orvo::CustomUI::InGameNotifications::ShowToast(_mergeMessage);  // because the cleared place will be empty
}

// Returns a random tower that isn't on the grid. Prefers the one with the most cards, so that cards from an earlier floor or attempt aren't useless.
// Only if the table has no better one, returns a tower that merges with an equal one, or a tower that finds scrap when no rubble is left.
ATowerDefinition* CellUnlockController::DrawBuriedTower() const {
    AStageDefinition* stage = _run->LevelContext().StageDefinition();
    TowerChanceTablePreset* table = stage ? stage->BuriedTowers(_run->WaveIndex()) : nullptr;
    if (!table) return nullptr;
    ATowerDefinition* bestTower = nullptr;
    std::ptrdiff_t best = 0;
    auto bag = table->CreateBag();
    while (bag.Count() > 0) {
        // The bag is emptied completely, so every tower in it is considered, and chance only
        // decides between equal ranks.
        ATowerDefinition* tower = bag.GetRandomAndRemove();
        int highestTier = tower ? Grid()->GetHighestTowerTierOnGrid(*tower) : 0;
        // A new tower can merge with one of tier 1 if the tower has a higher tier. One whose
        // highest tier on the grid is 2 or more is passed over.
        bool canBePlaced = highestTier == 0 || (highestTier == 1 && tower->MaxTier() > 1);
        if (!tower || !tower->SaveData() || !canBePlaced) continue;
        bool isUseful = !_lockedCells.empty() || !Engine::As<CoinTowerDefinition>(tower);  // scrap has no other use
        // A useful tower that isn't on the grid gets 1 plus its cards, so 3 cards give 4 and none
        // give 1. The others get 0 and win only if nothing better is drawn.
        auto rank = highestTier == 0 && isUseful ? 1 + std::ranges::count(_run->CurrentSkills(), tower, &ASkillInstance::Tower) : 0;
        if (!bestTower || rank > best) bestTower = tower;
        best = std::max(best, rank);
    }
    return bestTower;
}

// True if the player can clear a place now.
class HasCellToUnlockCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override {
        auto* cells = AGame::Service<CellUnlockController>();
        return cells && cells->AffordableCell();
    }
};

// The locked cells, the pocket and the run are left out, because Initialize sets them for each
// run.
void CellUnlockController::Describe(Engine::TypeBuilder<CellUnlockController>& type) {
    type.Fields<&CellUnlockController::_income, &CellUnlockController::_incomePlace, &CellUnlockController::_towerMerger,
                &CellUnlockController::_mergeMessage, &CellUnlockController::_dust>();
}
static const Engine::Described<HasCellToUnlockCondition> described;

}  // namespace Entities::Level
