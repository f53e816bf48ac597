/*
 * Logs the player's answer to a notification request as an engagement action, with the group's ID
 * as target. It listens for NotificationPopUpResult, so it needs no link to the window that asks.
 */
#include "liveops/notifications/NotificationGroups.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::Notifications {

class NotificationGroupAnalyticsModule : public Orvo::Analytics::AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<NotificationPopUpResult>([this](const NotificationPopUpResult& event) {
            LogEngagementAction(Analytics(), "notification", "result").TargetId(event.NotificationId).Result(event.Result ? "accepted" : "declined");
        });
    }
};
static const Engine::Described<NotificationGroupAnalyticsModule> described;

}  // namespace Entities::Notifications
