#pragma once

#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSaveData.h"

namespace Orvo::Seasonality {

// Ends a season early for players who haven't bought any of the premium tracks.
class BattlePassNotPurchasedRemovalFilter : public ASeasonRemovalFilter {
public:
    static void Describe(Engine::TypeBuilder<BattlePassNotPurchasedRemovalFilter>& type);
    bool ShouldRemove(const SeasonInstance& season) const override;

private:
    SeasonIdentifierPtr _seasonID;  // null means any season
    Engine::Ref<SeasonDefinition> _seasonDefinition;
    std::vector<Engine::Ref<SeasonModuleID>> _battlePassModuleIDs;
    std::vector<Engine::Ref<BattlePassTrackDefinition>> _premiumTracks;
};

}  // namespace Orvo::Seasonality
