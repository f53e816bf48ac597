#pragma once

namespace Orvo::Core {

// Learns that the game ends. No service can be found by then. A service that implements it is told from its registration
// on.
class IApplicationQuitHandler {
public:
    virtual ~IApplicationQuitHandler() = default;
    virtual void OnApplicationQuit() = 0;
};

}  // namespace Orvo::Core
