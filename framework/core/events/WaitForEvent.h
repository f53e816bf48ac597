#pragma once

#include "framework/core/events/AWaitUntilCompleted.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Core {

// Waits for the next game event of type T:
//
//     co_await WaitForEvent<WaveCompletedEvent>();
template <class T>
class WaitForEvent final : public AWaitUntilCompleted {
public:
    WaitForEvent() { AGame::GlobalEventAggregator().RegisterOnce<T>({this, &WaitForEvent::OnEventTriggered}); }

private:
    void OnEventTriggered(const T&) { Complete(); }
};

}  // namespace Orvo::Core
