#pragma once

#include "engine/objects/Component.h"
#include "framework/core/loader/ILoadable.h"
#include "services/cloud/ICloudSaveProvider.h"

namespace Orvo::CloudSave {

// Adapts one backend. Its operations never throw. Errors are returned with the backend's error code.
class ACloudSaveProvider : public Engine::Component, public ICloudSaveProvider {
public:
    // Adds the services that must exist before this provider is used.
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}
    virtual Engine::Task<> InitializeAsync() { co_return; }
};

}  // namespace Orvo::CloudSave
