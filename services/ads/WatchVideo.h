#pragma once

#include <string>

#include "engine/Fwd.h"
#include "engine/callbacks/Action.h"
#include "engine/tasks/Task.h"
#include "framework/core/events/IEvent.h"

namespace Orvo::Adverts {

// Shows a video, and returns true if the player has earned its reward. Grant the reward without waiting, so that it is saved together with
// the record of the video. Returns false if another video is running or none is available.
//
//     if (co_await WatchVideo("daily_shop_refresh")) DealAgain();
//
// locationID is the place in the game that grants the reward. A reward that was earned there but not granted, for example because the game
// was closed, makes the next call return true immediately.
//
// Some networks grant the reward a moment after the video has closed. rewardDelay is how many seconds to wait for it.
Engine::Task<bool> WatchVideo(std::string locationID, double rewardDelay = 0.5);
bool IsVideoRunning();

// Calls onReward when the reward for the location is reported, if the owner is still visible then. This is needed because some networks report
// the reward several seconds after the video has closed.
void CallWhenRewardArrives(std::string locationID, Engine::Component& owner, Engine::Action<> onReward);

// Dispatched if a video was requested, but none was available or it couldn't be displayed.
struct EventVideoMissing : Core::IEvent {
    std::string Location;
};

}  // namespace Orvo::Adverts
