#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/game/IService.h"

namespace Orvo::Ads {

// How a video may be spared now: not at all, by a token, by either, for free, or neither is to be had.
enum class VideoWithSkipType { Video = 0, Skip = 1, Choice = 2, Free = 3, Disabled = 4 };

// Videos that players watch for a reward, and tokens that spare them. StandInVideos plays none, but takes its time.
class IRewardedVideos : public Core::IService {
public:
    // True when it was watched to its end. One at a time: who asks for another meanwhile gets none, as where there are no videos.
    static Engine::Task<bool> Watch(std::string locationID);
    static bool IsRunning();

    virtual VideoWithSkipType CurrentSkipAvailable() const = 0;
    virtual bool IsFreeSkipActive() const = 0;
    virtual bool SkipitsEnabled() const = 0;
    virtual bool TryToSpendSkipit(std::string_view locationID, int amount) = 0;
    virtual Engine::Signal<>& SkipStateChanged() = 0;

protected:
    virtual Engine::Task<bool> Show(std::string locationID) = 0;
};

// A video was watched to its end, wherever, or a token spared it.
struct EventVideoWatched : Core::IEvent {
    std::string LocationID;
};

}  // namespace Orvo::Ads
