#pragma once

#include "engine/objects/Component.h"
#include "framework/core/loader/ILoadable.h"
#include "services/cloud/ICloudSaveProvider.h"

namespace Orvo::CloudSave {

// Adapts one backend. Its operations catch what goes wrong there and answer with Fail.
class ACloudSaveProvider : public Engine::Component, public ICloudSaveProvider {
public:
    // The services that have to be there before it is used.
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}
    virtual Engine::Task<> InitializeAsync() { co_return; }

protected:
    // What kind of failure an error of the backend is, and its code there.
    virtual std::pair<CloudSaveErrorType, int> MapException(const std::exception_ptr& exception) const { return {CloudSaveErrorType::Unknown, 0}; }
    CloudSaveResponse<> Fail(const std::exception_ptr& exception) const {
        auto [type, code] = MapException(exception);
        return CloudSaveResponse<>::GetInvalidResponse(exception, type, code);
    }
};

}  // namespace Orvo::CloudSave
