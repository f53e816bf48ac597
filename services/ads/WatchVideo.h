#pragma once

#include <string>

#include "engine/callbacks/Action.h"
#include "engine/tasks/Task.h"
#include "framework/core/events/IEvent.h"

namespace Engine {
class Component;
}

namespace Orvo::Adverts {

// Shows a video to a player who wants what it pays for. True when he has earned that: then give it without waiting, so that it is saved
// together with the note that he has had it. One at a time: who asks for another meanwhile gets none, as where there are no videos.
//
//     if (co_await WatchVideo("daily_shop_refresh")) DealAnew();
//
// The location is the place in the game that pays. What was earned there and never given, because the network was late, the game was
// killed or whoever asked is gone, is given at once the next time that he asks.
//
// Some networks grant the reward a moment after the video has closed. rewardDelay is how many seconds to wait for it.
Engine::Task<bool> WatchVideo(std::string locationID, double rewardDelay = 0.5);
bool IsVideoRunning();

// Some networks pay seconds after the film has closed. Whoever has heard no by then asks again by itself, if the player can still see it.
void AskAgainWhenPaid(std::string locationID, Engine::Component& asker, Engine::Action<> ask);

// Somebody asked for one, and there was none to show.
struct EventVideoMissing : Core::IEvent {
    std::string Location;
};

}  // namespace Orvo::Adverts
