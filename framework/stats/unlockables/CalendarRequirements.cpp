#include "framework/stats/unlockables/CalendarRequirements.h"

#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/scheduling/timers/UniqueLoginDaysHandler.h"

namespace Orvo::Timer {

using Core::AGame;

void UniqueLoginDaysRequirement::RegisterListeners() {
    ListenToEvent<EventUniqueLoginDaysCounterChanged>();
    if (_relativeToStartValue) ListenTo(*_relativeToStartValue);
}

std::optional<int> UniqueLoginDaysRequirement::TryGetValue() const {
    int start = _relativeToStartValue ? _relativeToStartValue->GetValue() : 0;
    if (start < 0) return std::nullopt;
    return UniqueLoginDaysHandler::LoginDaysCounter() - start;
}

void DayOfWeekRequirement::RegisterListeners() {
    _midnight.emplace(_dateTimeKind, Engine::Action<>(this, &DayOfWeekRequirement::DispatchStateChanged));
}

Unlockables::RequirementState DayOfWeekRequirement::EvaluateState() const {
    auto today = TimerUtils::GetDayOfWeek(TimerUtils::GetCurrentDateTime(_dateTimeKind));
    bool isMet = DayOfWeekFlagsExtensions::Contains(_allowedWeekdays, today);
    return {isMet, isMet ? 1.f : 0.f};
}

void UniqueLoginDaysRequirement::Describe(Engine::TypeBuilder<UniqueLoginDaysRequirement>& type) {
    type.SaveName("UniqueLoginDaysRequirement").Base<Unlockables::AIntRequirement>();
    type.Field<&UniqueLoginDaysRequirement::_relativeToStartValue>();
}
void DayOfWeekRequirement::Describe(Engine::TypeBuilder<DayOfWeekRequirement>& type) {
    type.SaveName("DayOfWeekRequirement");
    type.Both("DateTimeKind", &DayOfWeekRequirement::_dateTimeKind);
    type.Saved("AllowedWeekdays", &DayOfWeekRequirement::_allowedWeekdays);
    type.Field("AllowedWeekdays", &DayOfWeekRequirement::_allowedWeekdays).Needed("This is never met. Set weekdays, such as \"Saturday, Sunday\".");
}

}  // namespace Orvo::Timer
