#pragma once

namespace Orvo::Core {

// Learns that the game went to the background, or came back. A service that implements it is told from its registration
// on.
class IApplicationPauseHandler {
public:
    virtual ~IApplicationPauseHandler() = default;
    virtual void OnApplicationPause(bool paused) = 0;
};

}  // namespace Orvo::Core
