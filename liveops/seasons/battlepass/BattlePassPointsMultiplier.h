#pragma once

#include "liveops/seasons/ASeasonModule.h"

namespace Orvo::Seasonality {

// Days on which the sources of some passes count more.
class BattlePassPointsMultiplierSeasonModule : public TimedSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<BattlePassPointsMultiplierSeasonModule>& type);
    int PointsMultiplier() const { return _pointsMultiplier; }

protected:
    void OnStateChanged(bool isActive) override;

private:
    int _pointsMultiplier = 5;
    std::vector<Engine::Ref<SeasonModuleID>> _battlePassModuleIDs;
};

}  // namespace Orvo::Seasonality
