/*
 * Writes durations into a text and keeps the text and the preset of a timer view in step with the
 * timer's state. State changes lead to ShowState, which ends the old refresh loop, writes the
 * time, applies the preset and starts a new loop only for a running timer. Both ShowState and the
 * loop write the time through DoTimeUpdate, which asks the concrete view for its remaining time.
 */
#include "framework/ui/widgets/timers/TimerViews.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Timer {

void TimeText::ShowTime(TimeSpan timeSpan) const {
    // The formatter takes precedence. The display format and the divider matter only without one.
    ShowText(_displayFormatter ? _displayFormatter->Format(timeSpan)
                               : Utils::DateTimeHelper::ToFormattedString(timeSpan, _displayFormat, _optionalDivider));
}

void TimeText::ShowText(std::string text) const {
    if (_timeText) _timeText->SetText(std::move(text));
}

void ATimerView::ShowState(TimerState state) {
    // Comes first, so that two loops never run at once and an old loop can't overwrite the zero or
    // the preset's text.
    StopRefreshing();
    bool isActive = state == TimerState::Running || state == TimerState::Paused;
    isActive ? DoTimeUpdate() : ShowTime(TimeSpan::zero());
    ApplyPreset(state);  // after the time, so that it can replace it, for example by "Ready!"
    if (state == TimerState::Running) _refresh = Refresh();
}

void ATimerView::ApplyPreset(TimerState state) {
    switch (state) {
        case TimerState::Undefined: return;
        case TimerState::NotRunning: return _idleStatePreset.Apply();
        case TimerState::Running: return _runningStatePreset.Apply();
        case TimerState::Paused: return _pausedStatePreset.Apply();
        case TimerState::Expired: return _expiredStatePreset.Apply();
    }
}

Engine::Task<> ATimerView::Refresh() {
    for (;;) {
        // Waits before the first update because ShowState has just written the time. The wait is
        // unscaled, so the text also keeps up while game time is slowed or stopped.
        co_await Engine::UnscaledSeconds(_updateFrequency);
        DoTimeUpdate();
    }
}

void TimerView::SetBaseTimerController(Timer::BaseTimerController* controller) {
    _baseTimerController = controller;
    ShowAgain();
    // OnShow does nothing without a controller, so the text is set to zero here. Undefined has no
    // preset, which leaves the look of the last state in place.
    if (!controller && IsVisible()) ShowState(TimerState::Undefined);
}

void TimerView::OnShow() {
    if (!_baseTimerController) return;
    ListenWhileShown(_baseTimerController->SignalOnTimerStateChange, {this, &TimerView::ShowState});
    ShowState(_baseTimerController->State());
}

TimeSpan TimerView::RemainingTime() const { return _baseTimerController ? _baseTimerController->GetRemainingTimeSpan() : TimeSpan::zero(); }

void TimerView::DoTimeUpdate() {
    if (!_baseTimerController) return;
    TimeUpdateEvent.Dispatch(*_baseTimerController);
    ATimerView::DoTimeUpdate();
}

void SimpleTimerView::SetTimerID(std::string timerID) {
    _timer.SetTimerID(std::move(timerID));
    // A hidden view only stores the ID, and OnShow enables the timer later.
    if (IsVisible() && _timer.IsValidID() && !_timer.IsEnabled()) _timer.Enable();
}

void SimpleTimerView::OnShow() {
    ListenWhileShown(_timer.SignalOnTimerStateChange, {this, &SimpleTimerView::OnTimerState});
    if (!_timer.IsValidID()) return;
    _timer.Enable();
    // Applies the state again at the end of the frame, because surrounding views may apply their own states when they are shown.
    Core::AGame::AddEOFCallback({this, &SimpleTimerView::ShowCurrentState});
}

void SimpleTimerView::OnHide() {
    StopRefreshing();
    _timer.Disable();
}

void SimpleTimerView::ShowCurrentState() {
    // The view may have been hidden again before the end of the frame.
    if (IsVisible()) OnTimerState(_timer.State());
}

void SimpleTimerView::OnTimerState(TimerState state) {
    // With a valid ID, an undefined state counts as not running, so that the idle preset is
    // applied. Without one, the preset is applied but no time is written.
    if (_timer.IsValidID()) return ShowState(state == TimerState::Undefined ? TimerState::NotRunning : state);
    StopRefreshing();
    ApplyPreset(TimerState::NotRunning);
}

void TimeSpanDisplay::Describe(Engine::TypeBuilder<TimeSpanDisplay>& type) { DescribeTimeText(type); }
void TimerView::Describe(Engine::TypeBuilder<TimerView>& type) {
    DescribeTimerView(type);
    type.Fields<&TimerView::_baseTimerController, &TimerView::TimeUpdateEvent>();
}
void SimpleTimerView::Describe(Engine::TypeBuilder<SimpleTimerView>& type) {
    DescribeTimerView(type);
    type.Field<&SimpleTimerView::_timer>().Names("timer");
}

}  // namespace Orvo::Timer
