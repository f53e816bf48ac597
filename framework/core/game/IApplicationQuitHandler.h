#pragma once

namespace Orvo::Core {

// Is notified when the game quits. Services can't be found any more at that time. Services that implement it are called automatically.
class IApplicationQuitHandler {
public:
    virtual ~IApplicationQuitHandler() = default;
    virtual void OnApplicationQuit() = 0;
};

}  // namespace Orvo::Core
