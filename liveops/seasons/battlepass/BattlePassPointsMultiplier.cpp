#include "liveops/seasons/battlepass/BattlePassPointsMultiplier.h"

#include "engine/types/Type.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::Seasonality {

void BattlePassPointsMultiplierSeasonModule::OnStateChanged(bool isActive) {
    for (const auto& id : _battlePassModuleIDs) {
        auto* pass = ParentSeason()->TryGetModule<BattlePassSeasonModule>(id.Get());
        if (!pass) continue;
        if (isActive)
            pass->PointsMultiplierVariable().SetModifier(UniqueID(), static_cast<float>(_pointsMultiplier),
                                                         ValueScalingType::Multiplier);
        else
            pass->PointsMultiplierVariable().RemoveModifier(UniqueID());
    }
    TimedSeasonModule::OnStateChanged(isActive);
}

void BattlePassPointsMultiplierSeasonModule::Describe(
    Engine::TypeBuilder<BattlePassPointsMultiplierSeasonModule>& type) {
    type.SaveName("BattlePassPointsMultiplierSeasonModule").Base<TimedSeasonModule>();
    type.Both("multiplier", &BattlePassPointsMultiplierSeasonModule::_pointsMultiplier).AtLeast(0);
    type.Both("module_ids", &BattlePassPointsMultiplierSeasonModule::_battlePassModuleIDs);
}
void BattlePassPointsMultiplierComponent::Refresh() {
    AUniqueSeasonModuleComponent::Refresh();
    if (Module()) View::SetText(_multiplierText, fmt::format("×{}", Module()->PointsMultiplier()));
}

void BattlePassPointsMultiplierComponent::Describe(Engine::TypeBuilder<BattlePassPointsMultiplierComponent>& type) {
    type.Base<AUniqueSeasonModuleComponent>();
    type.Field<&BattlePassPointsMultiplierComponent::_multiplierText>();
}
static const Engine::Described<BattlePassPointsMultiplierSeasonModule> described;

}  // namespace Orvo::Seasonality
