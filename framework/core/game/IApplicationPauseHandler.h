#pragma once

namespace Orvo::Core {

// Is notified when the game goes to the background and when it comes back. Services that implement it are called automatically.
class IApplicationPauseHandler {
public:
    virtual ~IApplicationPauseHandler() = default;
    virtual void OnApplicationPause(bool paused) = 0;
};

}  // namespace Orvo::Core
