#pragma once

#include <fmt/format.h>

#include "engine/Log.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Core {

// Publishes a global event for something that can't be undone. If a listener throws, the error is logged and the caller continues. `event` is
// described by eventText, for the log:
//
//     Announce("A chest was opened", event);  // "A listener of 'A chest was opened' failed: ..."
template <class TEvent>
void Announce(std::string_view eventText, const TEvent& event) {
    Engine::Guarded(fmt::format("A listener of '{}'", eventText), [&] { AGame::GlobalEventAggregator().Trigger(event); });
}

}  // namespace Orvo::Core
