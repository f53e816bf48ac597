#include "services/notifications/LocalNotificationPreset.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Notifications {

using Timer::ITimerManager;

DateTime ScheduleSetup::Moment() const {
    if (Type == ScheduleTypes::SingleByDateTime) return FirstTrigger;
    return Timer::TimerUtils::Now() + std::chrono::floor<std::chrono::seconds>(TimeSpan(FirstTriggerAfterTime));
}

// Better one reminder too many than none because of a broken condition.
bool LocalNotificationPreset::IsEnabled() const {
    try {
        return _isActive && Conditions::ConditionExtensions::TryEvaluate(_condition);
    } catch (const std::exception& error) {
        Debug::LogException(error, this);
        return true;
    }
}

std::optional<ScheduleSetup> LocalNotificationPreset::OnRescheduleRequest(CustomData& customData) const {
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
        auto left = timers && timers->IsTimerRunning(id) ? timers->GetRemainingTimeSpan(id) : std::nullopt;
        if (left && *left >= _minRemainingTimeThreshold) times.push_back(*left);
    }
    if (times.empty()) return {};
    TimeSpan time = times.front();
    switch (_timeSelection) {
        case TimeSelectionType::Earliest: time = std::ranges::min(times); break;
        case TimeSelectionType::Latest: time = std::ranges::max(times); break;
        case TimeSelectionType::First: break;
        case TimeSelectionType::Last: time = times.back(); break;
    }
    return ScheduleSetup(_clampMinTime ? std::max<TimeSpan>(time, _clampMinTimeSpan) : time);
}

void TimerSyncedNotificationPreset::PopulateDependencies(Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(ITimerManager)); }

void ScheduleSetup::Describe(Engine::TypeBuilder<ScheduleSetup>& type) {
    type.Field("type", &ScheduleSetup::Type);
    type.Field("firstTriggerAfterTime", &ScheduleSetup::FirstTriggerAfterTime);
    type.Field("firstTrigger", &ScheduleSetup::FirstTrigger);
    type.Field("repeatInterval", &ScheduleSetup::RepeatInterval);
}
void LocalNotificationPreset::Describe(Engine::TypeBuilder<LocalNotificationPreset>& type) {
    type.Field("uniqueID", &LocalNotificationPreset::_uniqueID);
    type.Field("scheduleMode", &LocalNotificationPreset::_scheduleMode);
    type.Field("notificationProfile", &LocalNotificationPreset::_notificationProfile);
    type.Field("customData", &LocalNotificationPreset::_customData);
    type.Field("condition", &LocalNotificationPreset::_condition);
    type.Field("title", &LocalNotificationPreset::_title);
    type.Field("text", &LocalNotificationPreset::_text);
}
void LocalAutoNotificationPreset::Describe(Engine::TypeBuilder<LocalAutoNotificationPreset>& type) {
    type.Base<LocalNotificationPreset>().Field("scheduleSetup", &LocalAutoNotificationPreset::_scheduleSetup);
}
void TimerSyncedNotificationPreset::Describe(Engine::TypeBuilder<TimerSyncedNotificationPreset>& type) {
    type.Base<LocalNotificationPreset>();
    type.Field("minRemainingTimeThreshold", &TimerSyncedNotificationPreset::_minRemainingTimeThreshold);
    type.Field("clampMinTime", &TimerSyncedNotificationPreset::_clampMinTime);
    type.Field("clampMinTimeSpan", &TimerSyncedNotificationPreset::_clampMinTimeSpan);
    type.Field("timeSelection", &TimerSyncedNotificationPreset::_timeSelection);
    type.Field("timerIDs", &TimerSyncedNotificationPreset::_timerIDs);
}
static const Engine::Described<LocalNotificationPreset> plain;
static const Engine::Described<LocalAutoNotificationPreset> automatic;
static const Engine::Described<TimerSyncedNotificationPreset> timerSynced;

}  // namespace Orvo::Notifications
