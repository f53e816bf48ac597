#include "engine/types/Type.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSaveData.h"

namespace Orvo::Seasonality {

// Removes the saved run of a season if the player hasn't bought any of the premium tracks.
class BattlePassNotPurchasedRemovalFilter : public ASeasonRemovalFilter {
public:
    static void Describe(Engine::TypeBuilder<BattlePassNotPurchasedRemovalFilter>& type) {
        type.Field<&BattlePassNotPurchasedRemovalFilter::_seasonID>();
        type.Field("season", &BattlePassNotPurchasedRemovalFilter::_seasonDefinition);
        type.Field("passes", &BattlePassNotPurchasedRemovalFilter::_battlePassModuleIDs);
        type.Field<&BattlePassNotPurchasedRemovalFilter::_premiumTracks>();
    }
    bool ShouldRemove(const SeasonInstance& season) const override {
        if (_seasonID && !(season.ID() && *season.ID() == *_seasonID)) return false;
        if (_seasonDefinition && season.Definition() != _seasonDefinition.Get()) return false;
        return std::ranges::none_of(_battlePassModuleIDs, [&](const auto& id) {
            auto* pass = id ? season.TryGetModuleData<BattlePassSeasonModuleSaveData>(id->SaveID()) : nullptr;
            return pass && std::ranges::any_of(_premiumTracks, [pass](const auto& track) { return track && pass->IsTrackBought(track.Get()); });
        });
    }

private:
    SeasonIdentifierPtr _seasonID;  // only removes the run with this ID; null means any run
    Engine::Ref<SeasonDefinition> _seasonDefinition;
    std::vector<Engine::Ref<SeasonModuleID>> _battlePassModuleIDs;
    std::vector<Engine::Ref<BattlePassTrackDefinition>> _premiumTracks;
};

}  // namespace Orvo::Seasonality
