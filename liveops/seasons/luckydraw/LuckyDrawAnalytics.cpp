/*
 * Turns lucky draw events into economy analytics. A spin is logged as an earned reward and, if it
 * had a cost, also as a spend under the same economy ID. A claimed progress reward is logged as a
 * free earn. The handlers read what they log from the event and keep no state between calls.
 */
#include "liveops/seasons/SeasonInstance.h"
#include "liveops/seasons/luckydraw/LuckyDrawProgressRewardsModule.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::Seasonality {

class LuckyDrawAnalyticsModule : public Orvo::Analytics::AAnalyticsModule {
protected:
    using ClaimMethod = Orvo::Analytics::ClaimMethod;
    static constexpr const char* ECONOMY_ID = "lucky_wheel";

    void RegisterListeners() override {
        On<LuckyDrawSpinEvent>([this](const LuckyDrawSpinEvent& event) {
            std::string season = event.Season ? event.Season->IDText() : "";
            bool isPaid = event.Cost.IsDefined();
            LogEconomyEarn(Analytics(), ECONOMY_ID, isPaid ? ClaimMethod::Currency : ClaimMethod::Free)
                .SourceId(season)
                .Param("spin_count", event.SpinsCount)
                .ParamReward(event.Reward);
            // The season is the source of the reward above and the sink of the cost here, so both
            // entries of a paid spin share its ID.
            if (isPaid) LogEconomySpend(Analytics(), ECONOMY_ID).SinkId(season).ParamAmounts(event.Cost);
        });
        On<LuckyDrawProgressRewardClaimedEvent>([this](const LuckyDrawProgressRewardClaimedEvent& event) {
            LogEconomyEarn(Analytics(), ECONOMY_ID, ClaimMethod::Free)
                .SourceId(event.Season ? event.Season->IDText() : "")
                .SourceDetail("progress_reward")
                .Param("claimed_count", event.ClaimedCount)
                .Param("total_claimed_count", event.TotalClaimedCount)
                .ParamReward(event.Reward);
        });
    }
};
static const Engine::Described<LuckyDrawAnalyticsModule> described;

}  // namespace Entities::Seasonality
