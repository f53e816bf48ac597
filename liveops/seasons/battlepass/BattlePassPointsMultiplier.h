#pragma once

#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/seasons/SeasonComponents.h"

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

// Tells the player of such days. Its toggle is on while they last.
class BattlePassPointsMultiplierComponent
    : public AUniqueSeasonModuleComponent<BattlePassPointsMultiplierSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<BattlePassPointsMultiplierComponent>& type);
    void Refresh() override;

private:
    View::TextRef _multiplierText;
};

}  // namespace Orvo::Seasonality
