#pragma once

#include "framework/saving/containers/ReplaceableVariable.h"

namespace Orvo::Notifications {

// Stores which groups of reminders are switched on, and how often the player was asked for permission. Requests are counted by an ID: that
// of a group, or AppOpenRequest.
class NotificationsSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<NotificationsSO>& type);

    int GetNumOfInteractions(const std::string& id) const { return Find(_numOfInteractedPerId, id).value_or(0); }
    void RecordNumOfInteractions(const std::string& id, int value) { Record(_numOfInteractedPerId, id, value); }
    int GetNumOfTimesRequestedPermission(const std::string& id) const { return Find(_numOfTimesRequestedPermissionPerId, id).value_or(0); }
    int GetLastValueRequestedPermissionAt(const std::string& id) const { return Find(_lastValueRequestedForPermissionPerId, id).value_or(0); }
    // Counts a request. at is the current value of the counter that triggers requests with this ID.
    void RecordPermissionRequest(const std::string& id, int counterValue);
    // Returns the counter's value at which the next request is due. Each previous request increases the delay.
    int NextRequestAt(const std::string& id, int firstDelay, int delayPerRequest) const;

    std::optional<bool> TryGetNotificationGroupState(const std::string& id) const { return Find(_notificationGroupStateByID, id); }
    void SetNotificationGroupState(const std::string& id, bool state) { Record(_notificationGroupStateByID, id, state); }

private:
    template <class T>
    static std::optional<T> Find(const std::map<std::string, T>& values, const std::string& id) {
        auto value = values.find(id);
        return value == values.end() ? std::nullopt : std::optional(value->second);
    }
    template <class T>
    void Record(std::map<std::string, T>& values, const std::string& id, T value) {
        values[id] = value;
        SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    }

    std::map<std::string, int> _numOfInteractedPerId;
    std::map<std::string, int> _numOfTimesRequestedPermissionPerId;
    std::map<std::string, int> _lastValueRequestedForPermissionPerId;
    std::map<std::string, bool> _notificationGroupStateByID;
};

class NotificationsDataVariable : public Saving::AReplaceableVariable<NotificationsSO> {};

}  // namespace Orvo::Notifications
