#include "framework/scheduling/timers/MidnightTimer.h"

#include "engine/Log.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

MidnightTimer::MidnightTimer(DateTimeKind clock, Engine::Action<> onMidnight)
    : _clock(clock), _onMidnight(std::move(onMidnight)), _date(TimerUtils::GetCurrentDateTime(clock).Date()),
      _timer(TimerUtils::GetMidnightTimerID(clock)) {
    _timer.Enable();
    StartTimer();
    Core::AGame::AddApplicationPauseHandler(*this);
    auto* timers = Core::AGame::Service<ITimerManager>();
    if (!timers) return;
    timers->AddTimerListener(_timer.TimerID(), {this, &MidnightTimer::OnTimer});
    timers->OnZoneChanged.AddListener({this, &MidnightTimer::CheckClock});
}

TimeSpan MidnightTimer::UntilMidnight() const {
    DateTime now = TimerUtils::GetCurrentDateTime(_clock);
    return TimerUtils::GetNextCycleExpiration(now, std::chrono::days(1)) - now;
}

bool MidnightTimer::IsTimerRight() const {
    return _timer.IsRunning() && std::chrono::round<std::chrono::seconds>(_timer.GetRemainingTimeSpan() - UntilMidnight()) == TimeSpan::zero();
}

void MidnightTimer::StartTimer() {
    if (!IsTimerRight()) _timer.StartTimer(UntilMidnight());
}

void MidnightTimer::CheckClock() {
    if (!IsTimerRight()) StartTimerLater(this);
    auto date = TimerUtils::GetCurrentDateTime(_clock).Date();
    if (date == std::exchange(_date, date)) return;
    Engine::Action<> onMidnight = _onMidnight;  // a copy, because the callback may destroy this object
    Engine::Guarded("A listener of MidnightTimer", onMidnight);
}

// Waits until the end of the frame, so that everything else that follows the timer sees it expired first.
Engine::Task<> MidnightTimer::StartTimerLater(Engine::Ref<MidnightTimer> timer) {
    co_await Engine::Next(Engine::FramePhase::PostLateUpdate);
    if (timer) timer->StartTimer();
}

}  // namespace Orvo::Timer
