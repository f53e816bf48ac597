/*
 * Follows one named timer for a feature and passes the feature's requests to the timer service.
 * Events from the service arrive in OnRefresh, which updates the cached timer; UpdateState then
 * derives the state and dispatches it. The request functions don't change _state themselves.
 * Looking up a timer can run listeners that destroy the handler, so Enable and UpdateState check
 * the object's ID before they continue.
 */
#include "framework/scheduling/timers/TimerHandler.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/ITimerManager.h"

namespace Orvo::Timer {

using Core::AGame;

void TimerHandler::SetTimerID(std::string timerID) {
    // Must come first, because the listener is removed under the old ID.
    StopListening();
    _timerID = std::move(timerID);
    _info = nullptr;
    if (!_enabled) return;
    Listen();
    UpdateState(true);
}

ITimerInfo* TimerHandler::CurrentTimerInfo() const { return _info.Get(); }
std::string TimerHandler::TimerParam() const { return _info ? _info->Param : ""; }
// Zero can also mean that there is no timer, so check the state to tell these apart.
TimeSpan TimerHandler::GetRemainingTimeSpan() const { return _info ? _info->GetRemainingTimeSpan() : TimeSpan::zero(); }

void TimerHandler::Listen() {
    if (auto* manager = Manager()) manager->AddTimerListener(_timerID, {this, &TimerHandler::OnRefresh});
}

void TimerHandler::StopListening() {
    if (auto* manager = Manager()) manager->RemoveTimerListener(_timerID, {this, &TimerHandler::OnRefresh});
}

void TimerHandler::Enable() {
    // Asks for the service directly, since Manager returns null until _enabled is set.
    auto* manager = AGame::Service<ITimerManager>();
    if (!manager && !AGame::HasInstance()) return;  // for example if a window opens while the game quits
    if (!manager) return Debug::LogError("Timer manager is not ready yet!");
    if (!IsValidID()) return Debug::LogError("Invalid Timer ID");
    _enabled = true;
    Engine::ObjectId self = Id();
    Engine::Ref<ITimerInfo> info = manager->GetTimerInfo(_timerID);  // before Listen, because this may expire the timer
    if (self.HasEnded()) return;
    _info = info;
    Listen();
    UpdateState(true);
}

void TimerHandler::Enable(std::string timerID) {
    Engine::ObjectId self = Id();
    SetTimerID(std::move(timerID));
    if (!self.HasEnded()) Enable();
}

void TimerHandler::Disable() {
    // Comes before _enabled is cleared, because Manager returns null for a disabled handler and
    // the listener would stay registered.
    StopListening();
    _enabled = false;
    _info = nullptr;
    UpdateState(false);
}

void TimerHandler::Dispose() {
    // Removed first, so that no listener hears of the change to Undefined that Disable makes.
    SignalOnTimerStateChange.RemoveAllListeners();
    Disable();
}

void TimerHandler::OnRefresh(TimerRefreshEvent event, ITimerInfo* timer) {
    if (timer && timer->ID != _timerID) return;  // another listener has just changed the ID
    // A null `timer` leaves the cached one in place. After Disposed, UpdateState asks the service
    // again, so it finds a new timer with the same ID if there is one.
    if (timer) _info = event == TimerRefreshEvent::Disposed ? nullptr : timer;
    // Updated forces a dispatch, so listeners also learn of a timer that was extended but is still
    // Running.
    UpdateState(event == TimerRefreshEvent::Updated);
}

void TimerHandler::UpdateState(bool forceDispatch) {
    // Accessing the timer can expire it, and a listener may then destroy this object.
    Engine::ObjectId self = Id();
    if (auto* manager = Manager(); manager && !_info) {
        Engine::Ref<ITimerInfo> info = manager->GetTimerInfo(_timerID);
        if (self.HasEnded()) return;
        _info = info;
    }
    TimerState state = FindState();
    if (state == _state && !forceDispatch) return;
    // Stored before the dispatch, so that listeners read the new state. Nothing may follow the
    // dispatch, since a listener can destroy this object.
    _state = state;
    SignalOnTimerStateChange.Dispatch(state);
}

TimerState TimerHandler::FindState() const {
    if (!_enabled || !IsValidID()) return TimerState::Undefined;
    if (!_info) return TimerState::NotRunning;
    // Checked before the pause, in the same order as TimeManagerSO::ListOf.
    if (_info->IsExpired) return TimerState::Expired;
    return _info->IsPaused() ? TimerState::Paused : TimerState::Running;
}

// The gate for the requests below: if this is null, they return without effect, also for an empty
// ID.
ITimerManager* TimerHandler::Manager() const { return _enabled && IsValidID() ? AGame::Service<ITimerManager>() : nullptr; }

void TimerHandler::StartTimer(TimerDuration duration, std::string param) const {
    if (auto* manager = Manager()) manager->CreateTimer(_timerID, duration, std::move(param));
}

bool TimerHandler::PauseTimer() const {
    auto* manager = Manager();
    return manager && manager->PauseRunningTimer(_timerID);
}

bool TimerHandler::UnpauseTimer() const {
    auto* manager = Manager();
    return manager && manager->UnpauseTimer(_timerID);
}

bool TimerHandler::TogglePauseTimer() const {
    if (!IsPaused()) return PauseTimer();
    UnpauseTimer();
    return false;
}

bool TimerHandler::AddTime(TimerDuration duration) const {
    auto* manager = Manager();
    return manager && manager->IncreaseActiveTimer(_timerID, duration);
}

bool TimerHandler::RemoveTime(TimerDuration duration) const {
    auto* manager = Manager();
    return manager && manager->DecreaseActiveTimer(_timerID, duration);
}

bool TimerHandler::ExpireTimer(bool unpause, bool expireImmediately) const {
    auto* manager = Manager();
    return manager && manager->ExpireActiveTimer(_timerID, unpause, expireImmediately);
}

bool TimerHandler::RemoveTimer() const {
    auto* manager = Manager();
    return manager && manager->RemoveTimer(_timerID);
}

void TimerHandler::Describe(Engine::TypeBuilder<TimerHandler>& type) { type.OnlyField(&TimerHandler::_timerID); }

}  // namespace Orvo::Timer
