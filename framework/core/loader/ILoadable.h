#pragma once

#include <functional>
#include <typeindex>
#include <unordered_set>

#include "engine/tasks/Task.h"

namespace Orvo::Loader {

// Takes how far something is, from 0 to 1.
using ProgressCallback = std::function<void(float)>;
using ServiceTypes = std::unordered_set<std::type_index>;

class ILoadInterface {
public:
    virtual ~ILoadInterface() = default;
};

// What the boot loader can load. The callback is there to be called, but need not be.
class ILoadable : public virtual ILoadInterface {
public:
    virtual Engine::Task<> Load(ProgressCallback progressCallback) = 0;
};

// Names the services that must be there before it can load.
class IDependencyOwner : public virtual ILoadInterface {
public:
    virtual ServiceTypes GetDependencies() const = 0;
};

}  // namespace Orvo::Loader
