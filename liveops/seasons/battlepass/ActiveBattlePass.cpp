/*
 * Follows one module ID across runs: signals from the seasons renew the subscription to whichever
 * pass is active, and each renewal sends Changed.
 */
#include "liveops/seasons/battlepass/ActiveBattlePass.h"

#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::Seasonality {

BattlePassSeasonModule* ActiveBattlePass::Find(const SeasonModuleID* id) {
    return SeasonalityManager::FindActive<BattlePassSeasonModule>(id);
}

void ActiveBattlePass::SetID(SeasonModuleID* id) {
    _seasons.End();
    _pass.End();
    _id = id;
    if (id) _seasons.WhenService<SeasonalityManager>({this, &ActiveBattlePass::OnSeasonality});
}

void ActiveBattlePass::OnSeasonality(SeasonalityManager& seasons) {
    _seasons.Listen(seasons.SeasonStateChanged, {this, &ActiveBattlePass::OnSeasonStateChanged});
    _seasons.Listen(seasons.SeasonsRefreshed, {this, &ActiveBattlePass::Listen});
    Listen();
}

void ActiveBattlePass::Listen() {
    // Lets go of the former pass first, because the active one may belong to another run now, and
    // repeated calls would otherwise add listeners.
    _pass.End();
    if (auto* pass = Get()) _pass.Listen(pass->StateChanged, {this, &ActiveBattlePass::OnPassChanged});
    Changed.Dispatch();
}

}  // namespace Orvo::Seasonality
