/*
 * Measures a countdown from two stored times and limits what a save can put into them. The
 * remaining time is ExpireTicks minus Clock, which stands still at PauseTicks during a pause: a
 * timer that ends at 12:10 and was paused at 12:04 keeps six minutes.
 */
#include "framework/scheduling/timers/TimerInfo.h"

#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

// A negative duration is stored as 0 but still puts the expiration in the past: with -5 seconds
// the timer is due at once.
TimerInfoSO::TimerInfoSO(std::string id, std::string param, TimeSpan duration)
    : ID(std::move(id)), Param(std::move(param)), Duration(static_cast<float>(TotalOf<std::chrono::seconds>(std::max(duration, TimeSpan::zero())))),
      ExpireTicks((TimerUtils::Now() + duration).ticks) {}

TimeSpan TimerInfoSO::Clock() const { return IsPaused() ? PauseTicks : TimerUtils::Now().ticks; }
TimeSpan TimerInfoSO::GetRemainingTimeSpan() const { return ExpireTicks - Clock(); }
bool TimerInfoSO::IsDue() const { return !IsPaused() && GetRemainingTimeSpan() <= TimeSpan::zero(); }

template <TimeSpan TimerInfoSO::* Ticks>
static std::int64_t GetTicks(const TimerInfoSO& timer) {
    return (timer.*Ticks).count();
}
template <TimeSpan TimerInfoSO::* Ticks>
static void SetTicks(TimerInfoSO& timer, std::int64_t ticks) {
    // For PauseTicks, a negative number becomes zero, which means not paused.
    timer.*Ticks = std::clamp(TimeSpan(ticks), TimeSpan::zero(), DateTime::End - TimeSpan(1));  // a damaged save can contain any number
}

void TimerInfoSO::Describe(Engine::TypeBuilder<TimerInfoSO>& type) {
    using Self = TimerInfoSO;
    type.Saved("ID", &Self::ID);
    type.Saved("Param", &Self::Param);
    type.Saved("Duration", &Self::Duration).AtLeast(0);
    type.Saved("ExpireTicks", GetTicks<&Self::ExpireTicks>, SetTicks<&Self::ExpireTicks>);
    type.Saved("PauseTicks", GetTicks<&Self::PauseTicks>, SetTicks<&Self::PauseTicks>);
    type.Saved("IsExpired", &Self::IsExpired);
    type.Saved("IsConsumed", &Self::IsConsumed);
}

}  // namespace Orvo::Timer
