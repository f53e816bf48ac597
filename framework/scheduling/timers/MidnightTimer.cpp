#include "framework/scheduling/timers/MidnightTimer.h"

#include "engine/tasks/FrameWaits.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

MidnightTimer::MidnightTimer(DateTimeKind clock, Engine::Action<> onMidnight)
    : _clock(clock), _onMidnight(std::move(onMidnight)), _timer(TimerUtils::GetMidnightTimerID(clock)) {
    _timer.Enable();
    StartIfNotRunning();
    _timer.SignalOnTimerStateChange.AddListener({this, &MidnightTimer::OnTimerState});
}

void MidnightTimer::StartIfNotRunning() {
    if (_timer.IsRunning()) return;
    _timer.StartTimer(TimerUtils::GetExpirationDurationForTimeOfDay(TimerUtils::GetCurrentDateTime(_clock), 0, 0, 0));
}

void MidnightTimer::OnTimerState(TimerState state) {
    if (state != TimerState::Expired) return;
    StartAgain(this);
    _onMidnight();
}

// Later in the frame, so that all who share the timer see it expired first.
Engine::Task<> MidnightTimer::StartAgain(Engine::Ref<MidnightTimer> timer) {
    co_await Engine::Next(Engine::FramePhase::PostLateUpdate);
    if (timer) timer->StartIfNotRunning();
}

}  // namespace Orvo::Timer
