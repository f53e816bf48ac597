/*
 * Decides which battle pass of a season earns points, and moves on when that pass is finished. The
 * saved ID of the active pass is the shared state, and UpdateEarningPass turns it into the
 * EarnsPoints flags. A gained tier reaches OnTierLevelUp, which may schedule LeaveFinishedPass;
 * that method and SetActiveBattlePassModule both change the saved ID first and then call
 * UpdateEarningPass.
 */
#include "liveops/seasons/battlepass/MultiBattlePassSeasonModule.h"

#include "engine/types/Type.h"
#include "framework/core/events/SignalWithEOF.h"

namespace Orvo::Seasonality {

void MultiBattlePassSeasonModule::Initialize() {
    SeasonModuleID* active = GetActiveBattlePassModule();
    if (!active && !_battlePassModules.empty()) active = _battlePassModules.front().Get();
    // Runs even if an ID was already saved, because this also sets EarnsPoints on the passes.
    SetActiveBattlePassModule(active);
    for (auto* pass : GetBattlePassModules()) _subscriptions.Listen(pass->TierLevelUp, {this, &MultiBattlePassSeasonModule::OnTierLevelUp});
}

// Waits for the end of the frame. Otherwise, the event that finished a pass could also give its points to the next one.
void MultiBattlePassSeasonModule::OnTierLevelUp(const BattlePassSeasonModule::TierChange& change) {
    auto passes = GetBattlePassModules();
    auto earningPass = std::ranges::find(passes, GetActiveBattlePassModule(), &BattlePassSeasonModule::ID);
    if (earningPass == passes.end() || (*earningPass)->CurrentTier() != change.Tier) return;
    // Only leaves the bonus tiers when they begin or end, because the player can choose them.
    bool beginsBonusTiers = (*earningPass)->HasAllTrackTiers() && change.PreviousTier < (*earningPass)->Template().TotalTrackTiers() - 1;
    // With 30 track tiers, going from 28 to 29 begins the bonus tiers because 28 < 29. Going from
    // 29 to 30 doesn't, so a pass chosen for its bonus tiers stays active until IsAtHighestTier().
    if (beginsBonusTiers || (*earningPass)->IsAtHighestTier()) Core::CallOnEndOfFrame({this, &MultiBattlePassSeasonModule::LeaveFinishedPass});
}

void MultiBattlePassSeasonModule::LeaveFinishedPass() {
    SeasonModuleID* previousPass = GetActiveBattlePassModule();
    auto passes = GetBattlePassModules();
    // Prefers the first listed pass with track tiers left. If there is none, UpdateEarningPass can
    // still move from a pass at its highest tier to one with bonus tiers left. If neither applies,
    // the active pass stays and PassFinished isn't sent.
    auto unfinishedPass = std::ranges::find_if_not(passes, &BattlePassSeasonModule::HasAllTrackTiers);
    if (unfinishedPass != passes.end()) GetOrCreateSaveData<MultiBattlePassSeasonModuleSaveData>()->SetActivePass((*unfinishedPass)->ID());
    UpdateEarningPass();
    if (GetActiveBattlePassModule() != previousPass) PassFinished.Dispatch();
}

void MultiBattlePassSeasonModule::UpdateEarningPass() {
    auto passes = GetBattlePassModules();
    auto earningPass = std::ranges::find(passes, GetActiveBattlePassModule(), &BattlePassSeasonModule::ID);
    if (earningPass != passes.end() && (*earningPass)->IsAtHighestTier()) {
        auto unfinishedPass = std::ranges::find_if_not(passes, &BattlePassSeasonModule::IsAtHighestTier);
        if (unfinishedPass != passes.end()) {
            earningPass = unfinishedPass;
            GetOrCreateSaveData<MultiBattlePassSeasonModuleSaveData>()->SetActivePass((*earningPass)->ID());
        }
    }
    // If the active ID isn't among the passes, earningPass is end() and no pass earns points.
    for (auto pass = passes.begin(); pass != passes.end(); ++pass) (*pass)->EarnsPoints = pass == earningPass;
}

std::vector<BattlePassSeasonModule*> MultiBattlePassSeasonModule::GetBattlePassModules() const {
    std::vector<BattlePassSeasonModule*> passes;
    for (const auto& id : _battlePassModules) {
        // Skips IDs without a module in the season, so callers get no null pointers but may get
        // fewer passes than there are IDs.
        if (auto* pass = ParentSeason() ? ParentSeason()->TryGetModule<BattlePassSeasonModule>(id.Get()) : nullptr) passes.push_back(pass);
    }
    return passes;
}

SeasonModuleID* MultiBattlePassSeasonModule::GetActiveBattlePassModule() const {
    return SavedData<MultiBattlePassSeasonModuleSaveData>().ActivePass();
}

void MultiBattlePassSeasonModule::SetActiveBattlePassModule(SeasonModuleID* id) {
    // Saves first, because UpdateEarningPass reads the ID back and may replace a pass that is at
    // its highest tier. Listeners are told last, when the flags are up to date.
    if (auto* data = GetOrCreateSaveData<MultiBattlePassSeasonModuleSaveData>()) data->SetActivePass(id);
    UpdateEarningPass();
    DispatchStateChanged();
}

void MultiBattlePassSeasonModuleSaveData::Describe(Engine::TypeBuilder<MultiBattlePassSeasonModuleSaveData>& type) {
    type.SaveName("MultiBattlePassSeasonModuleSaveData").FormerName("Entities.Seasonality.Modules.BattlePass.MultiBattlePassSeasonModuleSaveData");
    // The value under this key is the active pass, not points. Saves written with this key depend
    // on it staying the same.
    type.Saved("ProgressPoints", &MultiBattlePassSeasonModuleSaveData::_activePass);
}
void MultiBattlePassSeasonModule::Describe(Engine::TypeBuilder<MultiBattlePassSeasonModule>& type) {
    type.SaveName("MultiBattlePassSeasonModule").Base<UniqueSeasonModule>();
    type.Both<&MultiBattlePassSeasonModule::_battlePassModules>().field.Needed();
}

}  // namespace Orvo::Seasonality
