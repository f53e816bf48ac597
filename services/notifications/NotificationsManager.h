#pragma once

#include <span>

#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "services/notifications/MobileNotifications.h"

namespace Orvo::Notifications {

// An entry in the list of reminders.
struct NotificationProbability {
    static void Describe(Engine::TypeBuilder<NotificationProbability>& type);

    Engine::Ref<LocalNotificationPreset> Notification;
    DataStructures::UTimeSpan MinTimeFromOtherNotifications;  // the entry is skipped if it would be closer than this to an entry above it
    float ChanceToSkip = 0;
};

// All reminders, in order of importance.
class NotificationSetupDefinition : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<NotificationSetupDefinition>& type);
    TimeSpan Night() const;  // the length of the night
    // Moves a time at night to the end of the night. Returns other times unchanged.
    DateTime AfterNight(const DateTime& local) const;

    std::vector<NotificationProbability> Presets;
    DataStructures::UTimeSpan NightBegins, NightEnds;  // by the device's clock; equal values mean that there is no night
};

// Schedules the player's reminders when the game goes into the background, and cancels them when the player returns.
class NotificationsManager : public Loader::ALoadableServiceManager<NotificationsManager>, public Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<NotificationsManager>& type);

    // Returns null if there is no such service, or if designers haven't set its implementation. Then the game has no reminders.
    static MobileNotifications* Implementation();

    // The last notification whose tap opened the game, or null.
    const std::optional<ReceivedNotificationInfo>& ClickedNotification() const { return _clickedNotification; }
    Engine::Signal<const ReceivedNotificationInfo&> NotificationClickedSignal;
    // The last notification that was shown while the game ran. Empty if there was none.
    const std::vector<ReceivedNotificationInfo>& ReceivedNotifications() const { return _receivedNotifications; }
    LocalNotificationPreset* TryGetNotificationPreset(const ReceivedNotificationInfo& notification) const;

    void RescheduleNotifications(ScheduleModes mode);
    void CancelNotificationInMode(ScheduleModes mode);
    // Reschedules reminders after the player has switched groups of them on or off.
    void OnPresetsSwitched();
    void OnApplicationPause(bool paused) override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    std::span<const NotificationProbability> Presets() const;
    Engine::Task<> RequestPermissionAtHome();
    void HandleTapped();
    void OnReceivedNotification(const ReceivedNotificationInfo& notification) { _receivedNotifications = {notification}; }
    // Schedules the reminder and returns its time. Returns null if it isn't needed or too close to others.
    std::optional<DateTime> Schedule(const NotificationProbability& entry, const std::vector<DateTime>& scheduledTimes);

    Engine::Ref<MobileNotifications> _implementation;
    Engine::Ref<NotificationSetupDefinition> _setupDefinition;
    std::optional<ReceivedNotificationInfo> _clickedNotification;
    std::vector<ReceivedNotificationInfo> _receivedNotifications;
};

}  // namespace Orvo::Notifications
