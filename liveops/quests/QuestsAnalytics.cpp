/*
 * Turns quest events into analytics records: a claimed reward is logged as an economy gain and a
 * replaced quest as an engagement action, both with the event's category as detail.
 */
#include "liveops/quests/QuestCategoryInstance.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/analytics/AnalyticsEvents.h"

namespace Orvo::QuestSystem {

using namespace Analytics;

class QuestsAnalyticsModule : public AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<EventQuestRewardClaimed>([this](const auto& event) {
            if (event.IsSentByLetter) return;  // reported when the player claims the letter
            LogEconomyEarn(Analytics(), "quest", ClaimMethod::Free)
                .SourceId(event.Quest->Definition())
                .SourceDetail(event.Category)
                .ParamReward(event.Reward);
        });
        On<EventQuestReplaced>([this](const auto& event) {
            // The target is the quest that was given up; the record doesn't name the one that took
            // its place.
            LogEngagementAction(Analytics(), "quest", "replaced").TargetId(event.OldQuest->Definition()).TargetDetail(event.Category);
        });
    }
};
static const Engine::Described<QuestsAnalyticsModule> described;

}  // namespace Orvo::QuestSystem
