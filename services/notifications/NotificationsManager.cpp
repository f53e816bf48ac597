/*
 * Decides which reminders are handed to the device, and when. Loading clears what an earlier
 * session left and schedules the presets for the game's start; a pause schedules those for the
 * background, and the return cancels them again. Each pass walks the presets in list order, so
 * earlier entries claim their times first. Taps are fetched from the implementation at loading, on
 * return and when the platform asks to reopen the game, then stored and signalled.
 */
#include "services/notifications/NotificationsManager.h"

#include "engine/Log.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/random/EngineRandom.h"
#include "framework/saving/ADataStorage.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Notifications {

MobileNotifications* NotificationsManager::Implementation() {
    auto* manager = Core::AGame::Service<NotificationsManager>();
    return manager ? manager->_implementation.Get() : nullptr;
}

// Is empty without an implementation. The loops over it can therefore use _implementation without
// a check of their own.
std::span<const NotificationProbability> NotificationsManager::Presets() const {
    if (!_implementation || !_setupDefinition) return {};
    return _setupDefinition->Presets;
}

void NotificationsManager::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    for (const auto& entry : Presets()) {
        if (entry.Notification) entry.Notification->PopulateDependencies(dependencies);
    }
}

Engine::Task<> NotificationsManager::LoadRoutine(Loader::ProgressCallback) {
    if (!_implementation) co_return;
    _implementation->RegisterChannels();
    // Reminders from the previous session may still be waiting on the device. They must go before
    // new ones are scheduled, or the next call would have its own reminders removed.
    _implementation->CancelAllNotifications();
    _implementation->Delivered().AddListener({this, &NotificationsManager::OnReceivedNotification});
    RescheduleNotifications(ScheduleModes::OnGameStart);
    HandleTapped();
    Utils::IPlatform::ReopenRequested().AddListener({this, &NotificationsManager::HandleTapped});
    // Isn't awaited: it waits until the game has loaded, and loading would never end if it waited
    // for this in turn.
    RequestPermissionAtHome();
    co_return;
}

// Asks for permission to show notifications once the game has loaded, because the question needs a window.
Engine::Task<> NotificationsManager::RequestPermissionAtHome() {
    while (!Core::AGame::IsLoaded()) co_await Engine::NextFrame();
    co_await _implementation->RequestPermissionOnStart();
}

void NotificationsManager::OnApplicationPause(bool paused) {
    if (!_implementation) return;
    // After the save was deleted, nothing is left to remind the player of.
    if (paused && Saving::AJsonDocDataStorage::WritesNothing) return _implementation->CancelAllNotifications();
    if (paused) return RescheduleNotifications(ScheduleModes::OnSwitchToBackground);
    // Reminders with the mode OnGameStart stay scheduled while the player is in the game.
    CancelNotificationInMode(ScheduleModes::OnSwitchToBackground);
    HandleTapped();
}

// Callers must make sure that there is an implementation. The tap is stored before the signal, so
// listeners already find it in ClickedNotification.
void NotificationsManager::HandleTapped() {
    auto tappedNotification = _implementation->TakeTapped();
    if (!tappedNotification) return;
    _clickedNotification = tappedNotification;
    NotificationClickedSignal.Dispatch(*tappedNotification);
}

LocalNotificationPreset* NotificationsManager::TryGetNotificationPreset(const ReceivedNotificationInfo& notification) const {
    for (const auto& entry : Presets()) {
        if (entry.Notification && entry.Notification->UniqueID() == notification.UniqueID) return entry.Notification.Get();
    }
    return nullptr;
}

// Handles only the presets for the game's start, because those for the background are chosen
// afresh at the next pause.
void NotificationsManager::OnPresetsSwitched() {
    CancelNotificationInMode(ScheduleModes::OnGameStart);
    RescheduleNotifications(ScheduleModes::OnGameStart);
}

void NotificationsManager::CancelNotificationInMode(ScheduleModes mode) {
    for (const auto& entry : Presets()) {
        if (entry.Notification && entry.Notification->ScheduleMode() == mode) _implementation->CancelNotification(entry.Notification->UniqueID());
    }
}

void NotificationsManager::RescheduleNotifications(ScheduleModes mode) {
    std::vector<DateTime> scheduled;
    for (const auto& entry : Presets()) {
        if (!entry.Notification) continue;
        Engine::Guarded("Scheduling a reminder", [&] {
            // A disabled preset is cancelled whatever its mode is. The returns in this block leave
            // only the current entry, and the loop goes on.
            if (!entry.Notification->IsEnabled()) return _implementation->CancelNotification(entry.Notification->UniqueID());
            // With a ChanceToSkip of 0.25, a draw of 0.1 skips the entry and a draw of 0.6 keeps
            // it.
            if (entry.Notification->ScheduleMode() != mode || Utils::EngineRandom().Next() < entry.ChanceToSkip) return;
            // Only times from this pass are collected, so reminders of the other mode don't count
            // as neighbours.
            if (auto time = Schedule(entry, scheduled)) scheduled.push_back(*time);
        });
    }
}

static constexpr TimeSpan Day = std::chrono::days(1);

// Adding a day before the remainder handles nights across midnight: from 21:30 to 09:00 gives
// -12:30 + 24:00 = 11:30. Equal times give 0.
TimeSpan NotificationSetupDefinition::Night() const { return (TimeSpan(NightEnds) - NightBegins + Day) % Day; }

DateTime NotificationSetupDefinition::AfterNight(const DateTime& local) const {
    // With a night from 21:30 to 09:00, 23:00 is 1:30 after nightfall, so 10:00 is added and the
    // result is 09:00. At 09:00 itself, 11:30 is no longer less than the night's length, and the
    // time stays.
    const TimeSpan sinceNightfall = (local.ticks - NightBegins + Day) % Day, night = Night();
    return sinceNightfall < night ? local + (night - sinceNightfall) : local;
}

std::optional<DateTime> NotificationsManager::Schedule(const NotificationProbability& entry, const std::vector<DateTime>& scheduledTimes) {
    DateTime now = Timer::TimerUtils::Now();
    LocalNotificationPreset::CustomData customData;
    auto schedule = entry.Notification->OnRescheduleRequest(customData);
    if (!schedule) return {};
    DateTime time = schedule->FireTime();
    if (time < now) return {};  // the device would show a reminder with a past time immediately
    // The move comes before the distance check, because several reminders from one night end up at
    // the same morning time.
    if (DateTime morning = _setupDefinition->AfterNight(time); morning != time) {
        schedule->Type = ScheduleTypes::SingleByDateTime;
        schedule->FirstTrigger = time = morning;
    }
    // A distance equal to the minimum is allowed, so a minimum of zero rejects nothing.
    auto isTooClose = [&](const DateTime& other) { return std::chrono::abs(time - other) < TimeSpan(entry.MinTimeFromOtherNotifications); };
    if (std::ranges::any_of(scheduledTimes, isTooClose)) return {};
    _implementation->ScheduleNotification(*entry.Notification, *schedule, customData);
    return time;
}

void NotificationProbability::Describe(Engine::TypeBuilder<NotificationProbability>& type) {
    type.Field<&NotificationProbability::Notification>().Needed("[NotificationsManager] Notification preset in SetupDefinition is null.");
    type.Field<&NotificationProbability::MinTimeFromOtherNotifications>();
    type.Field<&NotificationProbability::ChanceToSkip>().Between(0, 1);
}
void NotificationSetupDefinition::Describe(Engine::TypeBuilder<NotificationSetupDefinition>& type) {
    type.Fields<&NotificationSetupDefinition::Presets, &NotificationSetupDefinition::NightBegins, &NotificationSetupDefinition::NightEnds>();
    type.Check([](const NotificationSetupDefinition& all) {
        // A night from 21:30 to 09:00 lasts 11:30 and passes; one from 09:30 to 09:00 lasts 23:30
        // and is reported.
        return all.Night() > Day / 2 ? "Players get no reminders for most of the day. Write the evening as 21:30:00, not as 09:30:00." : "";
    });
}
void NotificationsManager::Describe(Engine::TypeBuilder<NotificationsManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&NotificationsManager::_implementation>().Needed("Players get no reminders. Set a MobileNotifications.");
    type.Field<&NotificationsManager::_setupDefinition>().Needed();
}

}  // namespace Orvo::Notifications
