#include "liveops/seasons/battlepass/MultiBattlePassSeasonModule.h"

#include "engine/types/Type.h"

namespace Orvo::Seasonality {

void MultiBattlePassSeasonModule::Initialize() {
    SeasonModuleID* active = GetActiveBattlePassModule();
    if (!active && !_battlePassModules.empty()) active = _battlePassModules.front().Get();
    SetActiveBattlePassModule(active);
}

std::vector<BattlePassSeasonModule*> MultiBattlePassSeasonModule::GetBattlePassModules() const {
    std::vector<BattlePassSeasonModule*> passes;
    for (const auto& id : _battlePassModules) {
        if (auto* pass = ParentSeason() ? ParentSeason()->TryGetModule<BattlePassSeasonModule>(id.Get()) : nullptr)
            passes.push_back(pass);
    }
    return passes;
}

SeasonModuleID* MultiBattlePassSeasonModule::GetActiveBattlePassModule() const {
    auto* data = TryGetSaveData<MultiBattlePassSeasonModuleSaveData>();
    return data ? data->ActivePass() : nullptr;
}

void MultiBattlePassSeasonModule::SetActiveBattlePassModule(SeasonModuleID* id) {
    if (auto* data = GetOrCreateSaveData<MultiBattlePassSeasonModuleSaveData>()) data->SetActivePass(id);
    for (auto* pass : GetBattlePassModules()) pass->EarnsPoints = pass->ID() == id;
    DispatchStateChanged();
}

void MultiBattlePassSeasonModuleSaveData::Describe(Engine::TypeBuilder<MultiBattlePassSeasonModuleSaveData>& type) {
    type.SaveName("MultiBattlePassSeasonModuleSaveData").FormerName("Entities.Seasonality.Modules.BattlePass.MultiBattlePassSeasonModuleSaveData");
    type.Saved("ProgressPoints", &MultiBattlePassSeasonModuleSaveData::_activePass);
}
void MultiBattlePassSeasonModule::Describe(Engine::TypeBuilder<MultiBattlePassSeasonModule>& type) {
    type.SaveName("MultiBattlePassSeasonModule").Base<UniqueSeasonModule>();
    type.Both<&MultiBattlePassSeasonModule::_battlePassModules>();
}

}  // namespace Orvo::Seasonality
