/*
 * Keeps the permission request counters and works out when to ask again. IDs without an entry
 * count as 0, so a first request needs no setup.
 */
#include "services/notifications/NotificationsSave.h"

#include "engine/types/Type.h"

namespace Orvo::Notifications {

void NotificationsSO::RecordPermissionRequest(const std::string& id, int counterValue) {
    Record(_numOfTimesRequestedPermissionPerId, id, GetNumOfTimesRequestedPermission(id) + 1);
    Record(_lastValueRequestedForPermissionPerId, id, counterValue);
}

// With a first delay of 1 and 2 more per request, requests fall due at 1, then 1 + 1 + 2 = 4, then
// 4 + 1 + 4 = 9.
int NotificationsSO::NextRequestAt(const std::string& id, int firstDelay, int delayPerRequest) const {
    return GetLastValueRequestedPermissionAt(id) + firstDelay + GetNumOfTimesRequestedPermission(id) * delayPerRequest;
}

void NotificationsSO::Describe(Engine::TypeBuilder<NotificationsSO>& type) {
    constexpr int MaxValue = 1'000'000;
    type.Saved("numOfTimesInteractedWithNotGroupSourcePerId", &NotificationsSO::_numOfInteractedPerId).Between(0, MaxValue);
    type.Saved<&NotificationsSO::_numOfTimesRequestedPermissionPerId>().Between(0, 1000);
    type.Saved<&NotificationsSO::_lastValueRequestedForPermissionPerId>().Between(0, MaxValue);
    type.Saved<&NotificationsSO::_notificationGroupStateByID>();
}
static const Engine::Described<NotificationsDataVariable> described;

}  // namespace Orvo::Notifications
