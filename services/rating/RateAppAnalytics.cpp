/*
 * Turns the events that the rating manager and its windows announce into analytics entries under
 * the name rate_app, so the rating code itself needs no analytics calls.
 */
#include "services/analytics/AAnalyticsModule.h"
#include "services/rating/RateAppManager.h"

namespace Orvo::RateApp {

using namespace Analytics;

class RateAppAnalyticsModule : public AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<EventRateAppShown>([this](const EventRateAppShown&) { LogEngagementAction(Analytics(), "rate_app", "shown"); });
        On<EventRateAppResult>([this](const EventRateAppResult& event) {
            // An answer without a rating counts as 0 and is logged as declined with the value 0,
            // while 4 stars give accepted with 4.
            int rating = event.Rating.value_or(0);
            LogEngagementAction(Analytics(), "rate_app", "result").Result(rating > 0 ? "accepted" : "declined").Value(rating);
        });
        On<EventRateAppRewardClaimed>(
            [this](const EventRateAppRewardClaimed& event) { LogEconomyEarn(Analytics(), "rate_app", ClaimMethod::Free).ParamReward(event.Reward); });
    }
};
static const Engine::Described<RateAppAnalyticsModule> described;

}  // namespace Orvo::RateApp
