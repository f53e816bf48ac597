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

// What the device tells the player while the game is closed.
namespace Orvo::Notifications {

enum class ScheduleTypes { SingleAfterTime = 0, SingleByDateTime = 1 };

// When one reminder comes.
struct ScheduleSetup {
    static void Describe(Engine::TypeBuilder<ScheduleSetup>& type);
    ScheduleSetup() = default;
    explicit ScheduleSetup(TimeSpan after) : FirstTriggerAfterTime(after) {}
    explicit ScheduleSetup(DateTime firstTrigger) : Type(ScheduleTypes::SingleByDateTime), FirstTrigger(firstTrigger) {}
    DateTime Moment() const;  // local

    ScheduleTypes Type = ScheduleTypes::SingleAfterTime;
    DataStructures::UTimeSpan FirstTriggerAfterTime = std::chrono::minutes(1);
    DataStructures::UDateTime FirstTrigger;  // local
    DataStructures::UTimeSpan RepeatInterval;  // from then on; none for once
};

// When a reminder is asked for its time.
enum class ScheduleModes { DoNotSchedule = 0, OnGameStart = 1, OnSwitchToBackground = 2 };

// One reminder. This one never comes by itself; its kinds know when they are wanted.
class LocalNotificationPreset : public Core::EnhancedDataSheet {
public:
    using CustomData = std::map<std::string, std::string>;
    static void Describe(Engine::TypeBuilder<LocalNotificationPreset>& type);

    int UniqueID() const { return _uniqueID; }  // on the device
    ScheduleModes ScheduleMode() const { return _scheduleMode; }
    const std::string& NotificationProfile() const { return _notificationProfile; }  // its channel on the device
    std::string Title() const { return _title; }
    virtual std::string Text() const { return _text; }

    bool IsEnabled() const;
    // The player may switch it off with its group.
    void SetActive(bool active) { _isActive = active; }

    // None when there is nothing to tell. The data comes back with the player who taps the reminder.
    virtual std::optional<ScheduleSetup> OnRescheduleRequest(CustomData& customData) const;
    // Services that it asks.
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

// Always the same time after the player has left.
class LocalAutoNotificationPreset : public LocalNotificationPreset {
public:
    static void Describe(Engine::TypeBuilder<LocalAutoNotificationPreset>& type);
    std::optional<ScheduleSetup> OnRescheduleRequest(CustomData& customData) const override;

private:
    ScheduleSetup _scheduleSetup;
};

// When one of some timers runs out, or some time before.
class TimerSyncedNotificationPreset : public LocalNotificationPreset {
public:
    enum class TimeSelectionType { Earliest = 0, Latest = 1, First = 2, Last = 3 };
    static void Describe(Engine::TypeBuilder<TimerSyncedNotificationPreset>& type);
    std::optional<ScheduleSetup> OnRescheduleRequest(CustomData& customData) const override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    DataStructures::UTimeSpan _timeBeforeEnd;
    DataStructures::UTimeSpan _minRemainingTimeThreshold;  // what comes sooner isn't worth a word
    bool _clampMinTime = false;
    DataStructures::UTimeSpan _clampMinTimeSpan = std::chrono::hours(2);
    TimeSelectionType _timeSelection = TimeSelectionType::Earliest;
    std::vector<std::string> _timerIDs;
};

}  // namespace Orvo::Notifications
