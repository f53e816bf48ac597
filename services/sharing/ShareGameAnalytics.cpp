/*
 * Turns the events for sharing the game into analytics: an engagement action when the share dialog
 * closes, and an earning when the reward is claimed.
 */
#include "services/analytics/AAnalyticsModule.h"
#include "services/sharing/ShareGameManager.h"

namespace Entities::ShareGame {

using namespace Orvo::Analytics;

class ShareGameAnalyticsModule : public AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<EventShareGameResult>([this](const EventShareGameResult& event) {
            // Canceled shares are logged as well, told apart by the name of the result.
            LogEngagementAction(Analytics(), "share", "shared").Result(Engine::EnumText(event.Result));
        });
        On<EventShareGameRewardClaimed>([this](const EventShareGameRewardClaimed& event) {
            LogEconomyEarn(Analytics(), "share", ClaimMethod::Free)
                .SourceDetail(event.IsFirstReward ? "first" : "repeating")
                .ParamReward(event.Reward);
        });
    }
};
static const Engine::Described<ShareGameAnalyticsModule> described;

}  // namespace Entities::ShareGame
