#pragma once

#include "engine/Log.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Core {

// Tells the whole game of something that has happened. That stays so, whatever goes wrong with those who hear of it:
//
//     Announce("A chest was opened", event);
template <class TEvent>
void Announce(std::string_view what, const TEvent& event) {
    Engine::Guarded(what, [&] { AGame::GlobalEventAggregator().Trigger(event); });
}

}  // namespace Orvo::Core
