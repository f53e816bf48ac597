#include "liveops/seasons/battlepass/BattlePassPointsMultiplier.h"

#include "engine/types/Type.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::Seasonality {

void BattlePassPointsMultiplierSeasonModule::OnStateChanged(bool isActive) {
    for (const auto& id : _battlePassModuleIDs) {
        auto* pass = ParentSeason()->TryGetModule<BattlePassSeasonModule>(id.Get());
        if (!pass) continue;
        if (isActive)
            pass->PointsMultiplierVariable().SetModifier(ID()->SaveID(), static_cast<float>(_pointsMultiplier),
                                                         ValueScalingType::Multiplier);
        else
            pass->PointsMultiplierVariable().RemoveModifier(ID()->SaveID());
    }
    TimedSeasonModule::OnStateChanged(isActive);
}

void BattlePassPointsMultiplierSeasonModule::Describe(
    Engine::TypeBuilder<BattlePassPointsMultiplierSeasonModule>& type) {
    type.SaveName("BattlePassPointsMultiplierSeasonModule").Base<TimedSeasonModule>();
    type.Both("multiplier", &BattlePassPointsMultiplierSeasonModule::_pointsMultiplier);
    type.Both("module_ids", &BattlePassPointsMultiplierSeasonModule::_battlePassModuleIDs);
}
static const Engine::Described<BattlePassPointsMultiplierSeasonModule> described;

}  // namespace Orvo::Seasonality
