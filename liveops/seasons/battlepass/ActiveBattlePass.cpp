#include "liveops/seasons/battlepass/ActiveBattlePass.h"

#include "framework/core/game/AGame.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::Seasonality {

using Core::AGame;

BattlePassSeasonModule* ActiveBattlePass::Find(const SeasonModuleID* id) {
    auto* seasons = AGame::Service<SeasonalityManager>();
    return seasons && id ? seasons->TryGetActiveUniqueModule<BattlePassSeasonModule>(id) : nullptr;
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
    _pass.End();
    if (auto* pass = Get()) _pass.Listen(pass->StateChanged, {this, &ActiveBattlePass::OnPassChanged});
    Changed.Dispatch();
}

}  // namespace Orvo::Seasonality
