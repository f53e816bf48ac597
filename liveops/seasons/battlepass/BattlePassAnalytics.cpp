/*
 * Turns four battle pass events into analytics entries: an unlocked track is an engagement,
 * claimed rewards and the bonus bank are earnings, and skipped tiers are spending. Each handler
 * builds its entry from the fields of its event alone, so the module keeps no state between
 * events.
 */
#include "engine/types/Type.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/analytics/AnalyticsEvents.h"

namespace Orvo::Seasonality {

using namespace Analytics;

// Reports the events of all passes.
class BattlePassAnalyticsModule : public AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<BattlePassTrackUnlockedEvent>([this](const BattlePassTrackUnlockedEvent& event) {
            LogEngagementAction(Analytics(), "battlepass", "unlocked")
                .TargetId(event.SeasonId)
                .TargetDetail(event.TrackId)
                .Param("bp_type", event.BpType)
                .Param("source", event.Source);
        });
        On<BattlePassRewardClaimedEvent>([this](const BattlePassRewardClaimedEvent& event) {
            // One claim can cover several tracks, so their IDs are joined into a single detail:
            // "a" and "b" become "a,b".
            std::vector<std::string_view> tracks;
            for (const auto* track : event.BpTrack) tracks.push_back(track->UniqueID());
            LogEconomyEarn(Analytics(), "battle_pass", ClaimMethod::Free)
                .SourceId(event.SeasonId)
                .SourceDetail(fmt::format("{}", fmt::join(tracks, ",")))
                .Tier(event.Tier)
                .IsPremium(0)
                .Param("bp_type", event.BpType)
                .Param("claim_type", event.ClaimType)
                .ParamReward(event.Reward);
        });
        // Reports both ends of the jump, so the number of skipped tiers is their difference: from
        // 4 to 7 is 3.
        On<BattlePassTierSkippedEvent>([this](const BattlePassTierSkippedEvent& event) {
            LogEconomySpend(Analytics(), "battle_pass_skip")
                .SinkId(event.SeasonName)
                .Param("bp_type", event.BpType)
                .Param("bp_tier_old", event.TierOld)
                .Param("bp_tier_new", event.TierNew);
        });
        // Has the same source name as claimed rewards; the fixed detail "bonus_bank" tells them
        // apart.
        On<BattlePassBonusBankClaimedEvent>([this](const BattlePassBonusBankClaimedEvent& event) {
            LogEconomyEarn(Analytics(), "battle_pass", ClaimMethod::Free)
                .SourceId(event.SeasonName)
                .SourceDetail("bonus_bank")
                .Param("bp_type", event.BpType)
                .ParamReward(event.Reward);
        });
    }
};
static const Engine::Described<BattlePassAnalyticsModule> described;

}  // namespace Orvo::Seasonality
