#pragma once

namespace Entities::Level {

// A component that is told when a pool hands its object out and takes it back.
class IPooledObject {
public:
    virtual ~IPooledObject() = default;
    virtual void OnSpawned() {}
    virtual void OnDespawned() {}
};

}  // namespace Entities::Level
