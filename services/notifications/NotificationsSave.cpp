#include "services/notifications/NotificationsSave.h"

#include "engine/types/Type.h"

namespace Orvo::Notifications {

void NotificationsSO::RecordPermissionRequest(const std::string& id, int at) {
    Record(_numOfTimesRequestedPermissionPerId, id, GetNumOfTimesRequestedPermission(id) + 1);
    Record(_lastValueRequestedForPermissionPerId, id, at);
}

int NotificationsSO::NextRequestAt(const std::string& id, int firstDelay, int delayPerRequest) const {
    return GetLastValueRequestedPermissionAt(id) + firstDelay + GetNumOfTimesRequestedPermission(id) * delayPerRequest;
}

void NotificationsSO::Describe(Engine::TypeBuilder<NotificationsSO>& type) {
    type.Saved("numOfTimesInteractedWithNotGroupSourcePerId", &NotificationsSO::_numOfInteractedPerId);
    type.Saved("numOfTimesRequestedPermissionPerId", &NotificationsSO::_numOfTimesRequestedPermissionPerId);
    type.Saved("lastValueRequestedForPermissionPerId", &NotificationsSO::_lastValueRequestedForPermissionPerId);
    type.Saved("notificationGroupStateByID", &NotificationsSO::_notificationGroupStateByID);
}
static const Engine::Described<NotificationsDataVariable> described;

}  // namespace Orvo::Notifications
