#pragma once

#include <functional>
#include <typeindex>
#include <unordered_set>

#include "engine/tasks/Task.h"

namespace Orvo::Loader {

// Receives the progress of a load, from 0 to 1.
using ProgressCallback = std::function<void(float)>;
using ServiceTypes = std::unordered_set<std::type_index>;

class ILoadInterface {
public:
    virtual ~ILoadInterface() = default;
};

// An object that the boot loader can load. Calling progressCallback is optional.
class ILoadable : public virtual ILoadInterface {
public:
    virtual Engine::Task<> Load(ProgressCallback progressCallback) = 0;
};

// Lists the services that the object needs. They must be registered before it is loaded, or be loaded together with it.
class IDependencyOwner : public virtual ILoadInterface {
public:
    virtual ServiceTypes GetDependencies() const = 0;
};

// An object of a load item that isn't a service itself, but prepares one, or data. Items that need the types that it lists wait for it.
class IDependencyRepresentative : public virtual ILoadInterface {
public:
    virtual ServiceTypes GetRepresentedTypes() const = 0;
};

}  // namespace Orvo::Loader
