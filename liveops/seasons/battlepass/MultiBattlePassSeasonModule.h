#pragma once

#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::Seasonality {

class MultiBattlePassSeasonModuleSaveData : public ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<MultiBattlePassSeasonModuleSaveData>& type);
    SeasonModuleID* ActivePass() const { return _activePass.Get(); }
    void SetActivePass(SeasonModuleID* id) { Change(_activePass, id); }

private:
    Engine::Ref<SeasonModuleID> _activePass;
};

// For a season with several passes. Only the active pass earns points. The player chooses it. When only its bonus tiers are left, the first pass with
// other tiers becomes active. When it has reached its highest tier, the first unfinished pass does, so that no points are lost.
class MultiBattlePassSeasonModule : public UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<MultiBattlePassSeasonModule>& type);
    int InitPriority() const override { return 1000; }  // called after the passes
    void Initialize() override;

    const std::vector<Engine::Ref<SeasonModuleID>>& BattlePassModules() const { return _battlePassModules; }
    std::vector<BattlePassSeasonModule*> GetBattlePassModules() const;
    SeasonModuleID* GetActiveBattlePassModule() const;
    void SetActiveBattlePassModule(SeasonModuleID* id);
    Utils::SafeSignal<> PassFinished;  // sent when another pass becomes active because the active one is finished
    bool HasUnclaimedRewards() const { return std::ranges::any_of(GetBattlePassModules(), &BattlePassSeasonModule::HasUnclaimedRewards); }

private:
    void UpdateEarningPass();
    void OnTierLevelUp(const BattlePassSeasonModule::TierChange&);
    void LeaveFinishedPass();

    std::vector<Engine::Ref<SeasonModuleID>> _battlePassModules;  // the passes from which the player can choose
};

}  // namespace Orvo::Seasonality
