#pragma once

namespace Orvo::Core {

// Is called in every frame, before all components. Services that implement it are called automatically.
class IUpdateHandler {
public:
    virtual ~IUpdateHandler() = default;
    virtual void OnUpdate() = 0;
};

}  // namespace Orvo::Core
