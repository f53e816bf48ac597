#pragma once

#include "engine/objects/Component.h"
#include "framework/core/time/DateTime.h"

namespace Orvo::CloudSave {

class SyncCloudSaveManager;

// Detects when the player returns to this device. The player may have continued on another one, so input is blocked until the cloud has
// been checked.
class Handover : public Engine::Component {
public:
    // If the player was away for this time, the cloud is always checked for a newer save. After shorter breaks it is only checked if the player could
    // have used another device in the meantime (see ShortestTimeAway).
    static constexpr TimeSpan LongPause = std::chrono::minutes(1);

    void Start(SyncCloudSaveManager& cloud);
    // Checks the cloud. timeAway is the time since the player last used this device. After a return from the background it is unknown, so the default is
    // the longest possible time.
    Engine::Task<> CheckCloudAfterPause(TimeSpan timeAway = TimeSpan::max());
    // Returns the time since the player last touched the screen.
    TimeSpan TimeSinceTouch() const;

private:
    void OnTouched();

    Engine::Ref<SyncCloudSaveManager> _cloud;
    DateTime _lastTouch;
    bool _isCheckingCloud = false;
    bool _isReachable = true;
};

}  // namespace Orvo::CloudSave
