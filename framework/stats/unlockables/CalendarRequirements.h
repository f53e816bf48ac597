#pragma once

#include "framework/scheduling/timers/DayOfWeekFlags.h"
#include "framework/scheduling/timers/MidnightTimer.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Orvo::Saving {
class PersistentIntVariable;
}
namespace Orvo::Timer {

// On how many days the game was played, of all or of those since a saved count. While that count is below zero it isn't met.
class UniqueLoginDaysRequirement : public Unlockables::AIntRequirement {
public:
    static void Describe(Engine::TypeBuilder<UniqueLoginDaysRequirement>& type);
    void RegisterListeners() override;

protected:
    std::optional<int> TryGetValue() const override;

private:
    Engine::Ref<Saving::PersistentIntVariable> _relativeToStartValue;
};

// On some days of the week, by the player's own clock or by that of the whole world.
class DayOfWeekRequirement : public Unlockables::ARequirement {
public:
    static void Describe(Engine::TypeBuilder<DayOfWeekRequirement>& type);
    Unlockables::RequirementState EvaluateState() const override;
    void RegisterListeners() override;
    void UnregisterListeners() override { _midnight.reset(); }

private:
    DateTimeKind _dateTimeKind = DateTimeKind::Utc;
    DayOfWeekFlags _allowedWeekdays = DayOfWeekFlags::None;
    std::optional<MidnightTimer> _midnight;
};

}  // namespace Orvo::Timer
