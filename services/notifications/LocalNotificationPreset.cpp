/*
 * Decides whether a reminder is needed and when it is shown. A caller asks a preset for its
 * schedule through OnRescheduleRequest, which also adds the preset's data to the map returned with
 * a tap; FireTime then turns the schedule into a point in time. The subclasses either return a
 * fixed schedule or derive one from the time left on running timers.
 */
#include "services/notifications/LocalNotificationPreset.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Notifications {

using Timer::ITimerManager;

DateTime ScheduleSetup::FireTime() const {
    const DateTime now = Timer::TimerUtils::Now();
    if (Type == ScheduleTypes::SingleAfterTime) return now + std::chrono::floor<std::chrono::seconds>(TimeSpan(FirstTriggerAfterTime));
    // A first date that is still to come is used as it is. So is a past date without a repeat,
    // because there is no cycle from which to take a later time.
    if (FirstTrigger >= now || TimeSpan(RepeatInterval) <= TimeSpan::zero()) return FirstTrigger;
    return Timer::TimerUtils::GetNextCycleExpiration(now, RepeatInterval, FirstTrigger);
}

// Returns whether the reminder's group is switched on and its condition is met. If the condition throws, returns true, because an unneeded reminder
// is better than a missing one.
bool LocalNotificationPreset::IsEnabled() const {
    try {
        // The group is tested first, so a condition that throws can't bring back a reminder whose
        // group is switched off.
        return _isActive && Conditions::ConditionExtensions::TryEvaluate(_condition);
    } catch (const std::exception& error) {
        Debug::LogException(error, this);
        return true;
    }
}

std::optional<ScheduleSetup> LocalNotificationPreset::OnRescheduleRequest(CustomData& customData) const {
    // insert keeps entries that exist already, so on equal names the caller's value wins over the
    // preset's.
    customData.insert(_customData.begin(), _customData.end());
    return {};
}

std::optional<ScheduleSetup> LocalAutoNotificationPreset::OnRescheduleRequest(CustomData& customData) const {
    LocalNotificationPreset::OnRescheduleRequest(customData);
    return _scheduleSetup;
}

std::optional<ScheduleSetup> TimerSyncedNotificationPreset::OnRescheduleRequest(CustomData& customData) const {
    LocalNotificationPreset::OnRescheduleRequest(customData);
    auto* timers = Core::AGame::Service<ITimerManager>();
    std::vector<TimeSpan> times;
    for (const std::string& id : _timerIDs) {
        // A missing service, a stopped timer and an unknown remaining time all end up as null, and
        // the timer is skipped.
        auto timeLeft = timers && timers->IsTimerRunning(id) ? timers->GetRemainingTimeSpan(id) : std::nullopt;
        if (!timeLeft) continue;
        // With 10 minutes before the end, timers with 5, 30 and 180 minutes left give -5, 20 and
        // 170. The first is dropped, as its moment has passed. Earliest then picks 20, and a
        // minimum of 2 hours raises it to 120.
        TimeSpan time = *timeLeft - _timeBeforeEnd;
        if (time >= TimeSpan::zero() && time >= _minRemainingTimeThreshold) times.push_back(time);
    }
    // Must come before front, min and max, which need at least one element.
    if (times.empty()) return {};
    TimeSpan time = times.front();
    switch (_timeSelection) {
        case TimeSelectionType::Earliest: time = std::ranges::min(times); break;
        case TimeSelectionType::Latest: time = std::ranges::max(times); break;
        // First and Last go by the order of _timerIDs, not by time, and count only the timers that
        // weren't skipped.
        case TimeSelectionType::First: break;
        case TimeSelectionType::Last: time = times.back(); break;
    }
    return ScheduleSetup(_clampMinTime ? std::max<TimeSpan>(time, _clampMinTimeSpan) : time);
}

void TimerSyncedNotificationPreset::AddTimerID(const std::string& id) {
    if (std::ranges::find(_timerIDs, id) == _timerIDs.end()) _timerIDs.push_back(id);
}

// Without this service, OnRescheduleRequest finds no running timer and returns null.
void TimerSyncedNotificationPreset::PopulateDependencies(Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(ITimerManager)); }

void ScheduleSetup::Describe(Engine::TypeBuilder<ScheduleSetup>& type) {
    type.Fields<&ScheduleSetup::Type, &ScheduleSetup::FirstTriggerAfterTime, &ScheduleSetup::FirstTrigger, &ScheduleSetup::RepeatInterval>();
}
// _isActive is left out, because SetActive sets it while the game runs.
void LocalNotificationPreset::Describe(Engine::TypeBuilder<LocalNotificationPreset>& type) {
    using Self = LocalNotificationPreset;
    type.Field<&Self::_title>().Needed();
    type.Field<&Self::_text>().Needed();
    type.Fields<&Self::_uniqueID, &Self::_scheduleMode, &Self::_notificationProfile, &Self::_customData, &Self::_condition>();
}
void LocalAutoNotificationPreset::Describe(Engine::TypeBuilder<LocalAutoNotificationPreset>& type) {
    type.Base<LocalNotificationPreset>().Field("scheduleSetup", &LocalAutoNotificationPreset::_scheduleSetup);
}
void TimerSyncedNotificationPreset::Describe(Engine::TypeBuilder<TimerSyncedNotificationPreset>& type) {
    using Self = TimerSyncedNotificationPreset;
    type.Base<LocalNotificationPreset>();
    type.Field<&Self::_timerIDs>().Needed("The reminder is never shown. Set the IDs of its timers.").Names("timer");
    type.Fields<&Self::_timeBeforeEnd, &Self::_minRemainingTimeThreshold, &Self::_clampMinTime, &Self::_clampMinTimeSpan, &Self::_timeSelection>();
}

}  // namespace Orvo::Notifications
