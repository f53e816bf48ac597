#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/localization/LocalizedString.h"
#include "services/notifications/ANotificationDevice.h"
#include "services/notifications/LocalNotificationPreset.h"

namespace Orvo::DataStructures {
class DevicePrefsBoolVariable;
}
namespace Orvo::Saving {
class PersistentIntVariable;
}
namespace Orvo::View {
class WindowDefinition;
}

namespace Orvo::Notifications {

class NotificationsDataVariable;

// A channel as designers set it up. The one without an ID takes all reminders that name none.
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
    // Whatever the case of the letters.
    const NotificationChannelPreset* TryGetPresetByChannelId(std::string_view channelID) const;

    std::vector<NotificationChannelPreset> Channels;
    bool RequestPermissionOnStart = true;
    int FirstRegistrationDelay = 0;  // starts of the game before the first request
    int PostRejectionCumulativeDelay = 0;  // and so many more after each
    Engine::Ref<View::WindowDefinition> PermissionRationaleWindow;
    Localization::EngineLocalizedString GrantedText, DeniedText;  // after the player has answered the device
};

// The game's side of the device: its channels, the permission to send, and the player's own switch.
class MobileNotifications : public Engine::Component {
public:
    static constexpr const char* AppOpenRequest = "app_open_notification_request";  // under which requests at the start are counted
    static void Describe(Engine::TypeBuilder<MobileNotifications>& type);

    void RegisterChannels();
    // At most on every so many starts of the game.
    Engine::Task<> RequestPermissionOnStart();

    // Both must want them: the device and the player.
    bool IsNotificationsEnabled() const;
    // Whether they are on then. Asks for permission where that is missing.
    Engine::Task<bool> TrySetEnabled(bool enabled);
    Engine::Signal<> OnNotificationEnabledChanged;
    Engine::Task<NotificationPermissionStatus> RequestNotificationPermission();
    void OpenNotificationSettings() { _device->OpenSettings(); }

    void ScheduleNotification(const LocalNotificationPreset& preset, const ScheduleSetup& schedule,
                              const LocalNotificationPreset::CustomData& customData);
    void CancelNotification(int id) { _device->Cancel(id); }
    void CancelAllNotifications() { _device->CancelAll(); }
    std::optional<ReceivedNotificationInfo> TakeTapped() { return _device->TakeTapped(); }
    Engine::Signal<const ReceivedNotificationInfo&>& Delivered() { return _device->Delivered; }

private:
    Engine::Ref<ANotificationDevice> _device;
    Engine::Ref<NotificationSettings> _settings;
    Engine::Ref<DataStructures::DevicePrefsBoolVariable> _isEnabledVariable;
    Engine::Ref<NotificationsDataVariable> _notificationsData;
    Engine::Ref<Saving::PersistentIntVariable> _appOpenCountVariable;
};

}  // namespace Orvo::Notifications
