/*
 * Turns announced events about letters into analytics entries labelled "news": reading a letter,
 * claiming one reward and claiming all.
 */
#include "services/analytics/AAnalyticsModule.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"

namespace Orvo::News {

using namespace Analytics;

class NewsAnalyticsModule : public AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<NewsInteractionEvent>([this](const NewsInteractionEvent& event) {
            // One event logs either "clicked" or "viewed", not both. The detail window announces
            // it after closing, when it knows whether the action ran.
            LogEngagementAction(Analytics(), "news", event.ActionInvoked ? "clicked" : "viewed").TargetId(event.NewsID).TargetDetail(event.Location);
        });
        // A letter with two rewards logs two earnings with the same source ID.
        On<NewsRewardClaimedEvent>([this](const NewsRewardClaimedEvent& event) {
            LogEconomyEarn(Analytics(), "news", ClaimMethod::Free).SourceId(event.NewsID).ParamReward(event.Reward);
        });
        On<AllNewsRewardsClaimedEvent>(
            [this](const AllNewsRewardsClaimedEvent& event) { LogEngagementAction(Analytics(), "news", "claim_all").Value(event.Count); });
    }
};
static const Engine::Described<NewsAnalyticsModule> described;

}  // namespace Orvo::News
