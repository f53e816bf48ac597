#pragma once

#include "framework/core/AGame.h"
#include "framework/core/AWaitUntilTold.h"
#include "framework/core/EventAggregator.h"

namespace Orvo::Core {

// Stands until the next game event of this type.
//
//     co_await WaitForEvent<WaveCompletedEvent>();
template <class T>
class WaitForEvent final : public AWaitUntilTold {
public:
    WaitForEvent() { AGame::GlobalEventAggregator().RegisterOnce<T>({this, &WaitForEvent::OnEventTriggered}); }

private:
    void OnEventTriggered(const T&) { Complete(); }
};

}  // namespace Orvo::Core
