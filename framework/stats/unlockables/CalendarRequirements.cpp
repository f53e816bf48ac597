#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/DayOfWeekFlags.h"
#include "framework/scheduling/timers/MidnightTimer.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/scheduling/timers/UniqueLoginDaysHandler.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Orvo::Timer {

using Core::AGame;

// Compares the number of days on which the game was played, in total or since a saved count. Not met while the saved count is negative.
class UniqueLoginDaysRequirement : public Unlockables::AIntRequirement {
public:
    static void Describe(Engine::TypeBuilder<UniqueLoginDaysRequirement>& type) {
        type.SaveName("UniqueLoginDaysRequirement").Base<Unlockables::AIntRequirement>();
        type.Field<&UniqueLoginDaysRequirement::_relativeToStartValue>();
    }
    void RegisterListeners() override {
        ListenToEvent<EventUniqueLoginDaysCounterChanged>();
        if (_relativeToStartValue) ListenTo(*_relativeToStartValue);
    }

protected:
    std::optional<int> TryGetValue() const override {
        int start = _relativeToStartValue ? _relativeToStartValue->GetValue() : 0;
        if (start < 0) return std::nullopt;
        return UniqueLoginDaysHandler::LoginDaysCounter() - start;
    }

private:
    Engine::Ref<Saving::PersistentIntVariable> _relativeToStartValue;  // a saved number of days that is subtracted; if not set, all days count
};

// Met on certain days of the week, in local time or UTC.
class DayOfWeekRequirement : public Unlockables::ARequirement {
public:
    static void Describe(Engine::TypeBuilder<DayOfWeekRequirement>& type) {
        type.SaveName("DayOfWeekRequirement");
        type.Both("DateTimeKind", &DayOfWeekRequirement::_dateTimeKind);
        type.Saved("AllowedWeekdays", &DayOfWeekRequirement::_allowedWeekdays);
        type.Field("AllowedWeekdays", &DayOfWeekRequirement::_allowedWeekdays)
            .Needed("This is never met. Set weekdays, such as \"Saturday, Sunday\".");
    }
    Unlockables::RequirementState EvaluateState() const override {
        auto today = TimerUtils::GetDayOfWeek(TimerUtils::GetCurrentDateTime(_dateTimeKind));
        bool isMet = DayOfWeekFlagsExtensions::Contains(_allowedWeekdays, today);
        return {isMet, isMet ? 1.f : 0.f};
    }
    void RegisterListeners() override { _midnight.emplace(_dateTimeKind, Engine::Action<>(this, &DayOfWeekRequirement::DispatchStateChanged)); }
    void UnregisterListeners() override { _midnight.reset(); }

private:
    DateTimeKind _dateTimeKind = DateTimeKind::Utc;          // whether the weekday in UTC or in local time counts
    DayOfWeekFlags _allowedWeekdays = DayOfWeekFlags::None;  // the days on which the requirement is met
    std::optional<MidnightTimer> _midnight;
};

}  // namespace Orvo::Timer
