#include "framework/scheduling/timers/MomentTimer.h"

#include "engine/Log.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

using Core::AGame;

MomentTimer::MomentTimer(std::string timerID, NextMoment next, Engine::Action<> onPassed)
    : _timer(std::move(timerID)), _next(std::move(next)), _onPassed(std::move(onPassed)) {
    _timer.Enable();
    StartForNextMoment();
    _timer.SignalOnTimerStateChange.AddListener({this, &MomentTimer::OnTimerState});
    AGame::AddApplicationPauseHandler(*this);
    if (auto* timers = AGame::Service<ITimerManager>()) timers->OnZoneChanged.AddListener({this, &MomentTimer::CheckClock});
}

void MomentTimer::StartForNextMoment() {
    _moment = _next();
    DateTime now = TimerUtils::Now();  // read last, because the next moment can be the current time, which doesn't lie ahead
    if (_moment && *_moment <= now) _moment.reset();
    if (_moment) _timer.StartTimer(*_moment - now);
    else _timer.RemoveTimer();
}

void MomentTimer::OnTimerState(TimerState state) {
    // Another instance with the same ID may restart the timer before it has expired.
    bool isMissed = state == TimerState::Running && _moment && *_moment <= TimerUtils::Now();
    // If the saves are deleted, the timer disappears before it has expired, and must start again.
    bool isDeleted = state == TimerState::NotRunning && _moment;
    if (state == TimerState::Expired || isMissed || isDeleted) HandlePassedMoment(this);
}

// Waits until the end of the frame, so that other listeners of the timer see it expired first.
Engine::Task<> MomentTimer::HandlePassedMoment(Engine::Ref<MomentTimer> timer) {
    co_await Engine::Next(Engine::FramePhase::PostLateUpdate);
    if (!timer) co_return;
    std::string id = timer->_timer.TimerID();  // copied, since the callback may destroy the timer
    Engine::Guarded(id, [&] { timer->_onPassed(); });
    if (timer) timer->StartForNextMoment();
}

}  // namespace Orvo::Timer
