#pragma once

#include "liveops/seasons/SeasonFilters.h"
#include "services/notifications/LocalNotificationPreset.h"

// Reminders that follow the calendar of the seasons.
namespace Orvo::Seasonality {

// Says when, in the device's own time. None when there is nothing to remind of.
class ASeasonNotificationScheduler {
public:
    virtual ~ASeasonNotificationScheduler() = default;
    virtual std::optional<DateTime> GetNextNotificationTime() const = 0;
};

// Some time before a running season ends.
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

// When a module's time begins next.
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
    Localization::EngineLocalizedString _textWithRewards;  // while the {VALUE} of them wait in the pass; they end with it
};

}  // namespace Orvo::Seasonality
