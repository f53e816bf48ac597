#pragma once

#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/time/DateTime.h"

// What the game wants of the device that it runs on. A phone's host brings its own ANotificationDevice.
namespace Orvo::Notifications {

enum class NotificationPermissionStatus { NotDetermined = 0, Granted = 1, Denied = 2 };
enum class NotificationImportance { None = 0, Low = 2, Default = 3, High = 4 };

// Players may silence each channel in the settings of their device.
struct DeviceChannel {
    std::string ID, Name, Description;
    NotificationImportance Importance = NotificationImportance::Default;
};

struct DeviceNotification {
    int ID = 0;
    std::string ChannelID, Title, Text;
    DateTime FireTime;  // local
    TimeSpan RepeatInterval{};  // none for once
    std::string UserData;  // comes back with a tap: "name=value&name=value"
    std::string SmallIcon, LargeIcon;
    std::string Color;  // "#rrggbb", or none
};

// One that the player has been told, or has tapped.
struct ReceivedNotificationInfo {
    int UniqueID = 0;
    std::string Title, Text, NotificationProfile, UserData;
};

class ANotificationDevice : public Engine::Component {
public:
    virtual void RegisterChannel(const DeviceChannel& channel) = 0;
    virtual void Send(const DeviceNotification& notification) = 0;  // in place of one with its ID
    virtual void Cancel(int id) = 0;
    virtual void CancelAll() = 0;

    // One has come up while the game ran.
    Utils::SafeSignal<const ReceivedNotificationInfo&> Delivered;
    // Which one has brought the player into the game. It is told once.
    virtual std::optional<ReceivedNotificationInfo> TakeTapped() = 0;

    virtual bool IsPermitted() const = 0;
    // The player has refused before, and should hear first what it is good for.
    virtual bool ShouldShowRationale() const { return false; }
    virtual Engine::Task<NotificationPermissionStatus> RequestPermission() = 0;
    virtual void OpenSettings() = 0;
};

}  // namespace Orvo::Notifications
