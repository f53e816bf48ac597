#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/Fwd.h"
#include "services/notifications/ANotificationDevice.h"
#include "services/notifications/LocalNotificationPreset.h"

namespace Orvo::Notifications {

class NotificationsDataVariable;

// The designers' settings of a channel. The channel with an empty ID receives reminders that name no channel.
struct NotificationChannelPreset {
    static void Describe(Engine::TypeBuilder<NotificationChannelPreset>& type);

    std::string ID;
    Localization::EngineLocalizedString Name, Description;
    NotificationImportance Importance = NotificationImportance::Default;
    std::string SmallIcon, LargeIcon;
    std::string Color;
};

class NotificationSettings : public Core::EnhancedDataSheet {
public:
    static constexpr std::string_view DefaultChannel = "default";
    static void Describe(Engine::TypeBuilder<NotificationSettings>& type);
    // Returns the settings of the channel with this ID, regardless of upper and lower case, or null if it doesn't exist.
    const NotificationChannelPreset* TryGetPresetByChannelId(std::string_view channelID) const;

    std::vector<NotificationChannelPreset> Channels;
    NotificationPresentation PresentationOptions{6};  // Badge and Sound
    bool RequestPermissionOnStart = true;
    int FirstRegistrationDelay = 0;        // number of game starts before the player is asked for permission for the first time
    int PostRejectionCumulativeDelay = 0;  // additional game starts before the next request, multiplied by the number of earlier requests
    Engine::Ref<View::WindowDefinition> PermissionRationaleWindow;
    Localization::EngineLocalizedString GrantedText, DeniedText;  // shown after the player has answered the device
};

// Manages the notification channels, the device's permission and the player's own setting.
class MobileNotifications : public Engine::Component {
public:
    // The ID for counting how often the game has asked for the permission to send notifications when it started.
    static constexpr const char* AppOpenRequest = "app_open_notification_request";
    static void Describe(Engine::TypeBuilder<MobileNotifications>& type);

    void RegisterChannels();
    // Asks for permission, but only after the number of game starts that the settings define.
    Engine::Task<> RequestPermissionOnStart();

    // Returns whether both the device and the player allow notifications.
    bool IsNotificationsEnabled() const;
    // Switches notifications on or off. Asks the player for the device's permission first if it is missing. Returns whether notifications are
    // switched on afterwards.
    Engine::Task<bool> TrySetEnabled(bool enabled);
    Engine::Signal<> OnNotificationEnabledChanged;
    Engine::Task<NotificationPermissionStatus> RequestNotificationPermission();
    void OpenNotificationSettings() { _device->OpenSettings(); }

    void ScheduleNotification(const LocalNotificationPreset& preset, const ScheduleSetup& schedule,
                              const LocalNotificationPreset::CustomData& customData);
    // Schedules a notification without a data sheet. It replaces one with the same ID, and isn't cancelled when the player returns.
    void ScheduleNotification(int id, std::string title, std::string text, const ScheduleSetup& schedule, std::string_view channelID = "",
                              const LocalNotificationPreset::CustomData& customData = {});
    void CancelNotification(int id) { _device->Cancel(id); }
    void CancelAllNotifications() { _device->CancelAll(); }
    std::optional<ReceivedNotificationInfo> TakeTapped() { return _device->TakeTapped(); }
    Engine::Signal<const ReceivedNotificationInfo&>& Delivered() { return _device->Delivered; }

private:
    Engine::Task<> ShowRationale() const;  // explains why the game asks for the permission

    Engine::Ref<ANotificationDevice> _device;
    Engine::Ref<NotificationSettings> _settings;
    Engine::Ref<DataStructures::DevicePrefsBoolVariable> _isEnabledVariable;
    // Count the requests for permission. If one of them isn't set, the game asks at each start.
    Engine::Ref<NotificationsDataVariable> _notificationsData;
    Engine::Ref<Saving::PersistentIntVariable> _appOpenCountVariable;
};

}  // namespace Orvo::Notifications
