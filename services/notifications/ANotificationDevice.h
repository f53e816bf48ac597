#pragma once

#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/time/DateTime.h"

// The functions that a device needs to show notifications. On a phone, the program that runs the game implements ANotificationDevice.
namespace Orvo::Notifications {

enum class NotificationPermissionStatus { NotDetermined = 0, Granted = 1, Denied = 2 };
enum class NotificationImportance { None = 0, Low = 2, Default = 3, High = 4 };
// The ways in which notifications draw the player's attention. Values can be combined.
enum class NotificationPresentation { None = 0, Alert = 1, Badge = 2, Sound = 4, Vibrate = 8 };

// A group of notifications that players can silence in the settings of their device.
struct DeviceChannel {
    std::string ID, Name, Description;
    NotificationImportance Importance = NotificationImportance::Default;
    NotificationPresentation Presentation = NotificationPresentation::None;
};

struct DeviceNotification {
    int ID = 0;
    std::string ChannelID, Title, Text;
    DateTime FireTime;          // local time at which the notification is first shown
    TimeSpan RepeatInterval{};  // time until it is shown again; zero: shown only once
    std::string UserData;       // returned with a tap: "name=value&name=value"
    std::string SmallIcon, LargeIcon;
    std::string Color;  // "#rrggbb", or empty
};

// A notification that was shown or tapped.
struct ReceivedNotificationInfo {
    int UniqueID = 0;
    std::string Title, Text, NotificationProfile, UserData;
};

class ANotificationDevice : public Engine::Component {
public:
    virtual void RegisterChannel(const DeviceChannel& channel) = 0;
    virtual void Send(const DeviceNotification& notification) = 0;  // replaces the notification with the same ID
    virtual void Cancel(int id) = 0;
    virtual void CancelAll() = 0;

    // Dispatched when a notification is shown while the game runs.
    Utils::SafeSignal<const ReceivedNotificationInfo&> Delivered;
    // Returns the notification whose tap opened the game, and forgets it. Returns null if there is none.
    virtual std::optional<ReceivedNotificationInfo> TakeTapped() = 0;

    virtual bool IsPermitted() const = 0;
    // Returns whether the player has refused permission before, so that the game should explain its purpose first.
    virtual bool ShouldShowRationale() const { return false; }
    virtual Engine::Task<NotificationPermissionStatus> RequestPermission() = 0;
    virtual void OpenSettings() = 0;
};

}  // namespace Orvo::Notifications
