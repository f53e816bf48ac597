#pragma once

namespace Orvo::Core {

// Has its turn in every frame, before any component. A service that implements it is called from its registration on.
class IUpdateHandler {
public:
    virtual ~IUpdateHandler() = default;
    virtual void OnUpdate() = 0;
};

}  // namespace Orvo::Core
