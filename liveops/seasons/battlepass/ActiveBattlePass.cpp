#include "liveops/seasons/battlepass/ActiveBattlePass.h"

#include "framework/core/game/AGame.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::Seasonality {

using Core::AGame;

BattlePassSeasonModule* ActiveBattlePass::Find(const SeasonModuleID* id) {
    auto* seasons = AGame::Service<SeasonalityManager>();
    return seasons && id ? seasons->TryGetActiveUniqueModule<BattlePassSeasonModule>(id) : nullptr;
}

void ActiveBattlePass::Follow(SeasonModuleID* id) {
    AGame::RemoveOnServiceCallback<SeasonalityManager>({this, &ActiveBattlePass::OnSeasonality});
    if (auto* seasons = AGame::Service<SeasonalityManager>()) {
        seasons->SeasonStateChanged.RemoveListener({this, &ActiveBattlePass::OnSeasonStateChanged});
        seasons->SeasonsRefreshed.RemoveListener({this, &ActiveBattlePass::Listen});
    }
    if (_pass) _pass->StateChanged.RemoveListener({this, &ActiveBattlePass::OnPassChanged});
    _pass = nullptr;
    _id = id;
    if (id) AGame::AddOnServiceCallback<SeasonalityManager>({this, &ActiveBattlePass::OnSeasonality});
}

void ActiveBattlePass::OnSeasonality(SeasonalityManager& seasons) {
    seasons.SeasonStateChanged.AddListener({this, &ActiveBattlePass::OnSeasonStateChanged});
    seasons.SeasonsRefreshed.AddListener({this, &ActiveBattlePass::Listen});
    Listen();
}

void ActiveBattlePass::Listen() {
    if (_pass) _pass->StateChanged.RemoveListener({this, &ActiveBattlePass::OnPassChanged});
    _pass = Get();
    if (_pass) _pass->StateChanged.AddListener({this, &ActiveBattlePass::OnPassChanged});
    Changed.Dispatch();
}

}  // namespace Orvo::Seasonality
