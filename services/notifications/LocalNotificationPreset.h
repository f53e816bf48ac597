#pragma once

#include <map>
#include <optional>
#include <string>

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/loader/ILoadable.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"

// Reminders that the device shows while the game is closed.
namespace Orvo::Notifications {

enum class ScheduleTypes { SingleAfterTime = 0, SingleByDateTime = 1 };

// The time of one reminder.
struct ScheduleSetup {
    static void Describe(Engine::TypeBuilder<ScheduleSetup>& type);
    ScheduleSetup() = default;
    explicit ScheduleSetup(TimeSpan after) : FirstTriggerAfterTime(after) {}
    explicit ScheduleSetup(DateTime firstTrigger) : Type(ScheduleTypes::SingleByDateTime), FirstTrigger(firstTrigger) {}
    DateTime FireTime() const;  // returns the local time at which the reminder is shown next

    ScheduleTypes Type = ScheduleTypes::SingleAfterTime;
    DataStructures::UTimeSpan FirstTriggerAfterTime = std::chrono::minutes(1);
    DataStructures::UDateTime FirstTrigger;    // local time; only used if Type is SingleByDateTime
    DataStructures::UTimeSpan RepeatInterval;  // time until the reminder is shown again; zero: shown only once
};

// The event at which a reminder is scheduled.
enum class ScheduleModes { DoNotSchedule = 0, OnGameStart = 1, OnSwitchToBackground = 2 };

// The text and the settings of a reminder. Subclasses define when it is shown. Reminders of this class itself are never shown.
class LocalNotificationPreset : public Core::EnhancedDataSheet {
public:
    using CustomData = std::map<std::string, std::string>;
    static void Describe(Engine::TypeBuilder<LocalNotificationPreset>& type);

    int UniqueID() const { return _uniqueID; }  // identifies the reminder on the device
    ScheduleModes ScheduleMode() const { return _scheduleMode; }
    const std::string& NotificationProfile() const { return _notificationProfile; }  // the ID of its channel on the device
    std::string Title() const { return _title; }
    virtual std::string Text() const { return _text; }

    bool IsEnabled() const;
    // Sets whether the player has switched on the reminder's group.
    void SetActive(bool active) { _isActive = active; }

    // Returns when to show the reminder, or null if it isn't needed. customData is returned to the game with a tap.
    virtual std::optional<ScheduleSetup> OnRescheduleRequest(CustomData& customData) const;
    // Adds the services that OnRescheduleRequest uses.
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}

private:
    int _uniqueID = 0;
    ScheduleModes _scheduleMode = ScheduleModes::OnSwitchToBackground;
    std::string _notificationProfile;
    CustomData _customData;
    std::unique_ptr<Conditions::ICondition> _condition;
    Localization::EngineLocalizedString _title;
    Localization::EngineLocalizedString _text;
    bool _isActive = true;
};

// A reminder that is shown a fixed time after the player has left the game, or at a fixed date. It can be repeated.
class LocalAutoNotificationPreset : public LocalNotificationPreset {
public:
    static void Describe(Engine::TypeBuilder<LocalAutoNotificationPreset>& type);
    std::optional<ScheduleSetup> OnRescheduleRequest(CustomData& customData) const override;

private:
    ScheduleSetup _scheduleSetup;
};

// A reminder that is shown when one of the game's timers ends, or a fixed time before.
class TimerSyncedNotificationPreset : public LocalNotificationPreset {
public:
    enum class TimeSelectionType { Earliest = 0, Latest = 1, First = 2, Last = 3 };
    static void Describe(Engine::TypeBuilder<TimerSyncedNotificationPreset>& type);
    std::optional<ScheduleSetup> OnRescheduleRequest(CustomData& customData) const override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

    // Change the timers until the game ends. A timer that is already in the list isn't added again.
    void SetTimerIDs(std::vector<std::string> ids) { _timerIDs = std::move(ids); }
    void AddTimerID(const std::string& id);
    void RemoveTimerID(const std::string& id) { std::erase(_timerIDs, id); }

private:
    DataStructures::UTimeSpan _timeBeforeEnd;
    DataStructures::UTimeSpan _minRemainingTimeThreshold;  // timers that would show the reminder sooner than this are ignored
    bool _clampMinTime = false;
    DataStructures::UTimeSpan _clampMinTimeSpan = std::chrono::hours(2);
    TimeSelectionType _timeSelection = TimeSelectionType::Earliest;
    std::vector<std::string> _timerIDs;
};

}  // namespace Orvo::Notifications
