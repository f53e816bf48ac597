#include "framework/scheduling/timers/MidnightTimer.h"

#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

MidnightTimer::MidnightTimer(DateTimeKind clock, Engine::Action<> onMidnight)
    : _clock(clock), _onMidnight(std::move(onMidnight)), _timer(TimerUtils::GetMidnightTimerID(clock)) {
    _timer.Enable();
    StartIfNotRunning();
    _timer.SignalOnTimerStateChange.AddListener({this, &MidnightTimer::OnTimerState});
    Core::AGame::AddApplicationPauseHandler(*this);
    if (auto* timers = Core::AGame::Service<ITimerManager>()) timers->OnZoneChanged.AddListener({this, &MidnightTimer::LookAtClock});
}

MidnightTimer::~MidnightTimer() {
    Core::AGame::RemoveApplicationPauseHandler(*this);
    if (auto* timers = Core::AGame::Service<ITimerManager>()) timers->OnZoneChanged.RemoveListener({this, &MidnightTimer::LookAtClock});
}

TimeSpan MidnightTimer::UntilMidnight() const {
    DateTime now = TimerUtils::GetCurrentDateTime(_clock);
    return TimerUtils::GetNextCycleExpiration(now, std::chrono::days(1)) - now;
}

TimeSpan MidnightTimer::Lateness() const { return std::chrono::round<std::chrono::seconds>(_timer.GetRemainingTimeSpan() - UntilMidnight()); }

void MidnightTimer::StartIfNotRunning() {
    if (!_timer.IsRunning() || Lateness() != TimeSpan::zero()) _timer.StartTimer(UntilMidnight());
}

// It may be another day by now.
void MidnightTimer::LookAtClock() {
    if (!_timer.IsRunning()) return;
    if (Lateness() > TimeSpan::zero()) _timer.ExpireTimer(true, true);
    else StartIfNotRunning();
}

void MidnightTimer::OnTimerState(TimerState state) {
    if (state != TimerState::Expired) return;
    StartAgain(this);
    Engine::Action<> onMidnight = _onMidnight;  // which may end this
    onMidnight();
}

// Later in the frame, so that all who share the timer see it expired first.
Engine::Task<> MidnightTimer::StartAgain(Engine::Ref<MidnightTimer> timer) {
    co_await Engine::Next(Engine::FramePhase::PostLateUpdate);
    if (timer) timer->StartIfNotRunning();
}

}  // namespace Orvo::Timer
