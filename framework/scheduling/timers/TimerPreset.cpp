/*
 * Starts a timer through the timer service, with the preset's values or the caller's.
 */
#include "framework/scheduling/timers/TimerPreset.h"
#include "engine/content/KnownNames.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/ITimerManager.h"

namespace Orvo::Timer {

bool TimerPreset::Start(std::optional<TimerDuration> duration, std::optional<std::string> param) const {
    auto* manager = Core::AGame::Service<ITimerManager>();
    // Only a missing argument falls back to the preset: an empty `param` or a duration of 0 still
    // overrides it.
    return manager && !TimerID.empty() && manager->CreateTimer(TimerID, duration.value_or(Duration), param.value_or(Param));
}

void TimerPreset::Describe(Engine::TypeBuilder<TimerPreset>& type) {
    type.Field<&TimerPreset::TimerID>().Needed();
    type.Fields<&TimerPreset::Duration, &TimerPreset::Param>();
}

static const Engine::NamesOf<TimerPreset> timers("timer", &TimerPreset::TimerID);

}  // namespace Orvo::Timer
