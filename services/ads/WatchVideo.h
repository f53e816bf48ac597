#pragma once

#include <string>

#include "engine/tasks/Task.h"

namespace Orvo::Adverts {

// Shows a video to a player who wants what it pays for. True when he has earned that: then give it without waiting, so that it is saved
// together with the note that he has had it. One at a time: who asks for another meanwhile gets none, as where there are no videos.
//
//     if (co_await WatchVideo("daily_shop_refresh")) DealAnew();
//
// The location is the place in the game that pays. What was earned there and never given, because the network was late, the game was
// killed or whoever asked is gone, is given at once the next time that he asks.
Engine::Task<bool> WatchVideo(std::string locationID);
bool IsVideoRunning();

}  // namespace Orvo::Adverts
