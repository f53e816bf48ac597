/*
 * Offers the weapons of matching towers to a subclass and remembers the accepted ones until
 * Terminate. Initialize scans the towers that already stand, and each later change of the grid's
 * cells starts another scan. Terminate reports the remembered weapons to OnAttachmentLeft, so a
 * subclass can undo its changes there.
 */
#include "game/level/draft/mod_behaviours/TowerScan.h"

#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/towers/TowerFilters.h"
#include "game/level/fight/towers/grid/GridController.h"

namespace Entities::Level {

static GridController* CurrentGrid() { return CurrentLevel::Get<GridController>(); }

void ATowerScanBehaviourInstance::Initialize() {
    AModBehaviourInstance::Initialize();
    Scan();
    if (GridController* grid = CurrentGrid()) _subscriptions.Listen(grid->CellContentChanged(), {this, &ATowerScanBehaviourInstance::Scan});
}

void ATowerScanBehaviourInstance::Terminate() {
    for (const auto& attachment : std::exchange(_attachments, {})) {
        if (attachment) OnAttachmentLeft(*attachment);
    }
    AModBehaviourInstance::Terminate();
}

void ATowerScanBehaviourInstance::Scan() {
    GridController* grid = CurrentGrid();
    if (!grid) return;
    // The local list keeps the loop valid even if OnAttachmentFound changes the grid.
    std::vector<Engine::Ref<TowerController>> towers = grid->CurrentTowers();
    for (const auto& tower : towers) {
        AAttachmentController* attachment = tower ? tower->Attachment() : nullptr;
        if (!attachment || (_towers && !_towers->Check(tower->Definition()))) continue;
        bool isKnown = std::ranges::find(_attachments, attachment) != _attachments.end();
        // Only accepted weapons are stored. One that the subclass rejected is offered again at the
        // next scan.
        if (!isKnown && OnAttachmentFound(*attachment)) _attachments.emplace_back(attachment);
    }
}

}  // namespace Entities::Level
