#pragma once

#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "services/notifications/MobileNotifications.h"

namespace Orvo::Notifications {

// One line in the list of reminders.
struct NotificationProbability {
    static void Describe(Engine::TypeBuilder<NotificationProbability>& type);

    Engine::Ref<LocalNotificationPreset> Notification;
    DataStructures::UTimeSpan MinTimeFromOtherNotifications;  // left out when it would come closer to one above it
    float ChanceToSkip = 0;
};

// All reminders, the most important first.
class NotificationSetupDefinition : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<NotificationSetupDefinition>& type);
    // That moment, or the morning after where it lies in the night.
    DateTime AfterNight(const DateTime& local) const;

    std::vector<NotificationProbability> Presets;
    DataStructures::UTimeSpan NightBegins, NightEnds;  // by the device's clock; there is none where they are the same
};

// Tells the device what to remind the player of whenever he leaves the game, and takes that back when he returns.
class NotificationsManager : public Loader::ALoadableServiceManager<NotificationsManager>, public Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<NotificationsManager>& type);

    MobileNotifications& Implementation() const { return *_implementation; }

    // The last one that brought the player into the game.
    const std::optional<ReceivedNotificationInfo>& ClickedNotification() const { return _clickedNotification; }
    Engine::Signal<const ReceivedNotificationInfo&> NotificationClickedSignal;
    // What the device last told while the game ran.
    const std::vector<ReceivedNotificationInfo>& ReceivedNotifications() const { return _receivedNotifications; }
    LocalNotificationPreset* TryGetNotificationPreset(const ReceivedNotificationInfo& notification) const;

    void RescheduleNotifications(ScheduleModes mode);
    void CancelNotificationInMode(ScheduleModes mode);
    // The player has silenced some since the game started, or wants them again.
    void OnPresetsSwitched();
    void OnApplicationPause(bool paused) override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    Engine::Task<> RequestPermissionAtHome();
    void LookForTapped();
    void OnReceivedNotification(const ReceivedNotificationInfo& notification) { _receivedNotifications = {notification}; }
    // When it comes, or none.
    std::optional<DateTime> Schedule(const NotificationProbability& entry, const std::vector<DateTime>& others);

    Engine::Ref<MobileNotifications> _implementation;
    Engine::Ref<NotificationSetupDefinition> _setupDefinition;
    std::optional<ReceivedNotificationInfo> _clickedNotification;
    std::vector<ReceivedNotificationInfo> _receivedNotifications;
};

}  // namespace Orvo::Notifications
