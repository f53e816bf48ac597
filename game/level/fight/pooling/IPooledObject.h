#pragma once

namespace Entities::Level {

// A component that is notified when its object leaves a pool and when it returns.
class IPooledObject {
public:
    virtual ~IPooledObject() = default;
    virtual void OnSpawned() {}
    virtual void OnDespawned() {}
};

}  // namespace Entities::Level
