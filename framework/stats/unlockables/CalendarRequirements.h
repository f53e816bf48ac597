#pragma once

#include "framework/saving/Fwd.h"
#include "framework/scheduling/timers/DayOfWeekFlags.h"
#include "framework/scheduling/timers/MidnightTimer.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Orvo::Timer {

// Compares the number of days on which the game was played, in total or since a saved count. Not met while the saved count is negative.
class UniqueLoginDaysRequirement : public Unlockables::AIntRequirement {
public:
    static void Describe(Engine::TypeBuilder<UniqueLoginDaysRequirement>& type);
    void RegisterListeners() override;

protected:
    std::optional<int> TryGetValue() const override;

private:
    Engine::Ref<Saving::PersistentIntVariable> _relativeToStartValue;  // a saved number of days that is subtracted; if not set, all days count
};

// Met on certain days of the week, in local time or UTC.
class DayOfWeekRequirement : public Unlockables::ARequirement {
public:
    static void Describe(Engine::TypeBuilder<DayOfWeekRequirement>& type);
    Unlockables::RequirementState EvaluateState() const override;
    void RegisterListeners() override;
    void UnregisterListeners() override { _midnight.reset(); }

private:
    DateTimeKind _dateTimeKind = DateTimeKind::Utc;          // whether the weekday in UTC or in local time counts
    DayOfWeekFlags _allowedWeekdays = DayOfWeekFlags::None;  // the days on which the requirement is met
    std::optional<MidnightTimer> _midnight;
};

}  // namespace Orvo::Timer
