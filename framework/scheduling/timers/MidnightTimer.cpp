#include "framework/scheduling/timers/MidnightTimer.h"

#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

MidnightTimer::MidnightTimer(DateTimeKind clock, Engine::Action<> onMidnight)
    : _clock(clock), _onMidnight(std::move(onMidnight)), _timer(TimerUtils::GetMidnightTimerID(clock)) {
    _timer.Enable();
    StartIfNotRunning();
    _timer.SignalOnTimerStateChange.AddListener({this, &MidnightTimer::OnTimerState});
    Core::AGame::AddApplicationPauseHandler(*this);
}

MidnightTimer::~MidnightTimer() { Core::AGame::RemoveApplicationPauseHandler(*this); }

TimeSpan MidnightTimer::UntilMidnight() const {
    DateTime now = TimerUtils::GetCurrentDateTime(_clock);
    return TimerUtils::GetNextCycleExpiration(now, std::chrono::days(1)) - now;
}

bool MidnightTimer::WouldMissMidnight() const { return _timer.GetRemainingTimeSpan() > UntilMidnight() + std::chrono::seconds(1); }

void MidnightTimer::StartIfNotRunning() {
    if (!_timer.IsRunning() || WouldMissMidnight()) _timer.StartTimer(UntilMidnight());
}

// It may be another day by now.
void MidnightTimer::OnApplicationPause(bool paused) {
    if (!paused && _timer.IsRunning() && WouldMissMidnight()) _timer.ExpireTimer(true, true);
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
