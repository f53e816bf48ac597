#pragma once

#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Orvo::Seasonality {

// Multiplies the points that some passes earn, for a part of the season.
class BattlePassPointsMultiplierSeasonModule : public TimedSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<BattlePassPointsMultiplierSeasonModule>& type);
    int PointsMultiplier() const { return _pointsMultiplier; }

protected:
    void OnStateChanged(bool isActive) override;

private:
    int _pointsMultiplier = 5;                                      // factor of the points
    std::vector<Engine::Ref<SeasonModuleID>> _battlePassModuleIDs;  // the passes whose points are multiplied
};

// Shows the multiplier. Its toggle is on while the module is active.
class BattlePassPointsMultiplierComponent
    : public AUniqueSeasonModuleComponent<BattlePassPointsMultiplierSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<BattlePassPointsMultiplierComponent>& type);
    void Refresh() override;

private:
    View::TextRef _multiplierText;
};

}  // namespace Orvo::Seasonality
