#include "liveops/seasons/battlepass/BattlePassNotPurchasedRemovalFilter.h"

#include "engine/types/Type.h"

namespace Orvo::Seasonality {

bool BattlePassNotPurchasedRemovalFilter::ShouldRemove(const SeasonInstance& season) const {
    if (_seasonID && !(season.ID() && *season.ID() == *_seasonID)) return false;
    if (_seasonDefinition && season.Definition() != _seasonDefinition.Get()) return false;
    return std::ranges::none_of(_battlePassModuleIDs, [&](const auto& id) {
        auto* pass = id ? season.TryGetModuleData<BattlePassSeasonModuleSaveData>(id->SaveID()) : nullptr;
        return pass && std::ranges::any_of(_premiumTracks, [pass](const auto& track) {
                   return track && pass->IsTrackBought(track.Get());
               });
    });
}

void BattlePassNotPurchasedRemovalFilter::Describe(Engine::TypeBuilder<BattlePassNotPurchasedRemovalFilter>& type) {
    type.Field<&BattlePassNotPurchasedRemovalFilter::_seasonID>();
    type.Field("season", &BattlePassNotPurchasedRemovalFilter::_seasonDefinition);
    type.Field("passes", &BattlePassNotPurchasedRemovalFilter::_battlePassModuleIDs);
    type.Field<&BattlePassNotPurchasedRemovalFilter::_premiumTracks>();
}

}  // namespace Orvo::Seasonality
