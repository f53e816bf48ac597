#pragma once

#include "engine/Log.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Core {

// Publishes a global event for something that can't be undone. If a listener throws, the error is logged and the caller continues:
//
//     Announce("A chest was opened", event);
template <class TEvent>
void Announce(std::string_view what, const TEvent& event) {
    Engine::Guarded(what, [&] { AGame::GlobalEventAggregator().Trigger(event); });
}

}  // namespace Orvo::Core
