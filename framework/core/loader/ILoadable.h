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

// Implemented by an object that isn't a service itself, but creates one, or loads data. Load items that need one of the returned types wait for it.
class IDependencyRepresentative : public virtual ILoadInterface {
public:
    virtual ServiceTypes GetRepresentedTypes() const = 0;
};

}  // namespace Orvo::Loader
