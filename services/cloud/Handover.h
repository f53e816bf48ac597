#pragma once

#include "engine/objects/Component.h"
#include "framework/core/time/DateTime.h"

namespace Orvo::CloudSave {

class SyncCloudSaveManager;

// Notices when the player takes up this device. He may have gone on with another one, so what he touches waits until the cloud has told.
class Handover : public Engine::Component {
public:
    // After which a save may be another one, whoever plays.
    static constexpr TimeSpan LongPause = std::chrono::minutes(1);

    void Begin(SyncCloudSaveManager& cloud);
    // Who comes back to the game may have been away for any time.
    Engine::Task<> TakeUp(TimeSpan away = TimeSpan::max());
    // Since he last touched the game.
    TimeSpan Rest() const;

private:
    void OnTouched();

    Engine::Ref<SyncCloudSaveManager> _cloud;
    DateTime _touched;
    bool _isLooking = false;
    bool _isReachable = true;
};

}  // namespace Orvo::CloudSave
