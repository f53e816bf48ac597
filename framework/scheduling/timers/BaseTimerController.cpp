/*
 * Connects a component to one timer, which is known by its ID. State is read through the
 * component's TimerHandler, while commands go straight to the ITimerManager service under the same
 * ID. Changes of state come back from the handler through OnTimerState and Report, which tells
 * first the subclass and then the listeners. A TimerPreset can supply the ID, and a state preset
 * can switch a controller to another timer.
 */
#include "framework/scheduling/timers/BaseTimerController.h"

#include "engine/content/KnownNames.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AStateValuePreset.h"
#include "framework/scheduling/timers/ITimerManager.h"

namespace Orvo::Timer {

using Core::AGame;

// Gives null for an empty ID as well as for a missing service, so the callers need only one check
// and do nothing in both cases.
static ITimerManager* ManagerOf(const std::string& timerID) { return timerID.empty() ? nullptr : AGame::Service<ITimerManager>(); }

// This is where the handler's signal gets connected, so an override has to call this method or no
// change of state is reported.
void BaseTimerController::OnCreate() { _timer.SignalOnTimerStateChange.AddListener({this, &BaseTimerController::OnTimerState}); }

void BaseTimerController::OnStart() {
    _started = true;
    // Without a valid ID, listeners still get one initial state. OnStateChange isn't called for
    // it.
    if (!_timer.IsValidID()) SignalOnTimerStateChange.Dispatch(TimerState::Undefined);
}

void BaseTimerController::OnEnable() {
    // Without an ID or a manager the handler stays disabled. SetTimerID tries again when an ID
    // arrives.
    if (ManagerOf(TimerID())) _timer.Enable();
}

void BaseTimerController::SetTimerID(std::string timerID) {
    _timer.SetTimerID(std::move(timerID));
    // Makes up for an OnEnable that ran before there was an ID. While the component is inactive,
    // this is left to the next OnEnable.
    if (!_timer.IsEnabled() && IsActiveAndEnabled()) OnEnable();
}

void BaseTimerController::OnTimerState(TimerState state) {
    // The new state is stored at once, even if its report has to wait. Two early changes to A and
    // then B are therefore reported as Undefined to A and A to B.
    TimerState previous = std::exchange(_reported, state);
    if (_started) return Report(previous, state);
    // Both states are captured by value, so the report describes the change itself. State() may
    // have moved on by then.
    AGame::AddEOFCallback({this, [=, this] { Report(previous, state); }});
}

void BaseTimerController::Report(TimerState oldState, TimerState newState) {
    OnStateChange(oldState, newState);
    SignalOnTimerStateChange.Dispatch(newState);
}

TimeSpan BaseTimerController::GetRemainingTimeSpan() const { return _timer.CurrentTimerInfo() ? _timer.GetRemainingTimeSpan() : TimeSpan::max(); }

double BaseTimerController::GetRemainingTime() const {
    // The fallback is the largest double, not TimeSpan::max() converted to seconds, so callers
    // have to compare with the former.
    return _timer.CurrentTimerInfo() ? TotalOf<std::chrono::seconds>(_timer.GetRemainingTimeSpan()) : std::numeric_limits<double>::max();
}

void BaseTimerController::StartTimer(TimerDuration duration, std::string param) const {
    if (auto* manager = ManagerOf(TimerID())) manager->CreateTimer(TimerID(), duration, std::move(param));
}
void BaseTimerController::AddTime(TimerDuration duration) const {
    if (auto* manager = ManagerOf(TimerID())) manager->IncreaseActiveTimer(TimerID(), duration);
}
void BaseTimerController::RemoveTime(TimerDuration duration) const {
    if (auto* manager = ManagerOf(TimerID())) manager->DecreaseActiveTimer(TimerID(), duration);
}
void BaseTimerController::ExpireTimer(bool unpause, bool expireImmediately) const {
    if (auto* manager = ManagerOf(TimerID())) manager->ExpireActiveTimer(TimerID(), unpause, expireImmediately);
}
void BaseTimerController::RemoveTimer() const {
    if (auto* manager = ManagerOf(TimerID())) manager->RemoveTimer(TimerID());
}
void BaseTimerController::RemoveActiveTimer() const {
    if (auto* manager = ManagerOf(TimerID())) manager->RemoveActiveTimer(TimerID());
}
void BaseTimerController::RemoveExpiredTimer() const {
    if (auto* manager = ManagerOf(TimerID())) manager->RemoveExpiredTimer(TimerID());
}
bool BaseTimerController::PauseIfRunning() const {
    auto* manager = ManagerOf(TimerID());
    return manager && manager->PauseRunningTimer(TimerID());
}
bool BaseTimerController::Unpause() const {
    auto* manager = ManagerOf(TimerID());
    return manager && manager->UnpauseTimer(TimerID());
}
bool BaseTimerController::TogglePause() const {
    // IsPaused asks the handler, but pausing and resuming go to the manager.
    if (!IsPaused()) return PauseIfRunning();
    Unpause();
    return false;
}

bool TimerPreset::Start(std::optional<TimerDuration> duration, std::optional<std::string> param) const {
    auto* manager = ManagerOf(TimerID);
    // Only a missing argument falls back to the preset. An explicit zero or empty string overrides
    // it.
    return manager && manager->CreateTimer(TimerID, duration.value_or(Duration), param.value_or(Param));
}

void PresetTimerController::OnCreate() {
    // Must come first: SetPreset can enable the handler, and its signal needs a listener by then.
    BaseTimerController::OnCreate();
    // An ID set on the component itself takes precedence over the preset's.
    if (_timerPreset && TimerID().empty()) SetPreset(_timerPreset.Get());  // so that designers needn't repeat the ID of the preset
}

void PresetTimerController::SetPreset(TimerPreset* preset) {
    _timerPreset = preset;
    // A null preset clears the ID, after which the commands of the base class do nothing.
    SetTimerID(preset ? preset->TimerID : "");
}

bool PresetTimerController::StartTimerFromPreset(std::optional<TimerDuration> duration, std::optional<std::string> param) const {
    // Starts the timer under the preset's ID, which is a different timer if the component has an
    // ID of its own.
    return _timerPreset && _timerPreset->Start(duration, std::move(param));
}

// A part of a state preset. When the preset is applied, the controller switches to another timer.
class TimerControllerIDPreset : public StateControls::AStateValuePreset<BaseTimerController, std::string> {
public:
    using AStateValuePreset::ApplyTo;
    void ApplyTo(BaseTimerController& target) override { target.SetTimerID(PresetState); }
};

void BaseTimerController::Describe(Engine::TypeBuilder<BaseTimerController>& type) { type.Field("timerID", &BaseTimerController::_timer); }
void TimerPreset::Describe(Engine::TypeBuilder<TimerPreset>& type) {
    type.Field<&TimerPreset::TimerID>().Needed();
    type.Fields<&TimerPreset::Duration, &TimerPreset::Param>();
}
void PresetTimerController::Describe(Engine::TypeBuilder<PresetTimerController>& type) {
    type.Base<BaseTimerController>();
    type.Field<&PresetTimerController::_timerPreset>();
}
static const Engine::Described<TimerControllerIDPreset> described;
static const Engine::NamesOf<TimerPreset> timers("timer", &TimerPreset::TimerID);

}  // namespace Orvo::Timer
