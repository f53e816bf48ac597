/*
 * Hands expired timers that haven't been consumed to OnConsume, either all of them or those with
 * one ID. Each listener first handles what has already expired and then follows the manager's
 * refresh signal. Nothing here marks a timer as consumed, so it is handed over again at later
 * refreshes until IsConsumed is set.
 */
#include "framework/scheduling/timers/ConsumeTimersListeners.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/ITimerManager.h"

namespace Orvo::Timer {

using Core::AGame;

static bool WantsToBeConsumed(ITimerInfo* timer) { return timer && timer->IsExpired && !timer->IsConsumed; }

void AConsumeTimersListener::OnStart() {
    auto* manager = AGame::Service<ITimerManager>();
    if (!manager) return;
    // Refreshing before the listener is added keeps timers that expire in this call from arriving
    // twice, by signal and in the loop below.
    manager->RefreshAll();
    manager->OnRefreshSignal.AddListener({this, &AConsumeTimersListener::OnRefresh});
    for (const auto& timer : manager->GetUnconsumedExpiredTimers()) {
        if (timer) OnConsume(*timer);
    }
}

void AConsumeTimersListener::OnRefresh(TimerRefreshEvent event, ITimerInfo* timer) {
    if (event != TimerRefreshEvent::Disposed && WantsToBeConsumed(timer)) OnConsume(*timer);
}

void AConsumeSpecificTimerListener::SetTimerID(std::string timerID) {
    _timerID = std::move(timerID);
    // Ends the subscription for the old ID, even if the new one is empty.
    _subscriptions.End();
    auto* manager = AGame::Service<ITimerManager>();
    if (!manager || _timerID.empty()) return;
    ITimerInfo* timer = manager->GetTimerInfo(_timerID);
    Attach();
    // Catches a timer that expired before the subscription began.
    if (WantsToBeConsumed(timer)) OnConsume(*timer);
}

void AConsumeSpecificTimerListener::Attach() {
    auto* manager = AGame::Service<ITimerManager>();
    if (manager && !_timerID.empty()) _subscriptions.Listen(manager->OnRefreshSignal, {this, &AConsumeSpecificTimerListener::OnRefresh});
}

void AConsumeSpecificTimerListener::OnRefresh(TimerRefreshEvent event, ITimerInfo* timer) {
    // The signal isn't limited to one timer, so the ID is compared here.
    if (event != TimerRefreshEvent::Disposed && WantsToBeConsumed(timer) && timer->ID == _timerID) OnConsume(*timer);
}

void AConsumeSpecificTimerListener::Describe(Engine::TypeBuilder<AConsumeSpecificTimerListener>& type) {
    type.Field<&AConsumeSpecificTimerListener::_timerID>();
}

}  // namespace Orvo::Timer
