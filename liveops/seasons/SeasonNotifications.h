#pragma once

#include "liveops/seasons/SeasonFilters.h"
#include "services/notifications/LocalNotificationPreset.h"

// Reminders whose time depends on the schedule of seasons.
namespace Orvo::Seasonality {

// Base class for the schedules of reminders. GetNextNotificationTime returns the device's local time, or nullopt if there is nothing to remind of.
class ASeasonNotificationScheduler {
public:
    virtual ~ASeasonNotificationScheduler() = default;
    virtual std::optional<DateTime> GetNextNotificationTime() const = 0;
};

// Reminds the player some time before a running season ends.
class EndOfSeasonNotificationScheduler : public ASeasonNotificationScheduler {
public:
    static void Describe(Engine::TypeBuilder<EndOfSeasonNotificationScheduler>& type);
    std::optional<DateTime> GetNextNotificationTime() const override;

protected:
    virtual bool SeasonFilter(const SeasonInstance& season) const;

private:
    std::unique_ptr<ISeasonFilter> _seasonFilter;
    DataStructures::UTimeSpan _timeBeforeEndOfSeason{std::chrono::days(2)};
};

// Reminds the player when a module becomes active.
class TimedSeasonModuleNotificationScheduler : public ASeasonNotificationScheduler {
public:
    static void Describe(Engine::TypeBuilder<TimedSeasonModuleNotificationScheduler>& type);
    std::optional<DateTime> GetNextNotificationTime() const override;

private:
    Engine::Ref<SeasonModuleID> _timedSeasonModuleID;
};

class SeasonalityNotificationPreset : public Notifications::LocalNotificationPreset {
public:
    static void Describe(Engine::TypeBuilder<SeasonalityNotificationPreset>& type);
    std::optional<Notifications::ScheduleSetup> OnRescheduleRequest(CustomData& customData) const override;
    std::string Text() const override;

private:
    std::unique_ptr<ASeasonNotificationScheduler> _scheduler;
    // The text of the reminder while the season's passes have unclaimed rewards, which expire with the season. {VALUE} is the number of rewards.
    Localization::EngineLocalizedString _textWithRewards;
};

}  // namespace Orvo::Seasonality
