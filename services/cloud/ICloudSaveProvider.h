#pragma once

#include <map>
#include <optional>
#include <set>

#include "engine/json/Json.h"
#include "engine/objects/Component.h"
#include "framework/core/loader/ILoadable.h"
#include "framework/core/time/DateTime.h"
#include "services/cloud/EGSResponse.h"

namespace Orvo::CloudSave {

using EngineGameServices::EGSResponse;

// An item in the cloud.
struct CloudSaveItem {
    std::string key;
    std::string value;  // a string, or the JSON text of an object
    std::optional<DateTime> modified;
};

using CloudSaveData = std::map<std::string, Engine::Json>;  // a JSON object or a string for each key
using CloudSaveKeys = std::set<std::string>;
using CloudSaveItems = std::map<std::string, CloudSaveItem>;

// Stores small items for each player. All players can read the items in the public area.
class ICloudSaveProvider {
public:
    virtual ~ICloudSaveProvider() = default;
    virtual Engine::Task<EGSResponse<>> SaveAsync(CloudSaveData data) = 0;
    virtual Engine::Task<EGSResponse<CloudSaveItems>> LoadAsync(CloudSaveKeys keys) = 0;
    virtual Engine::Task<EGSResponse<CloudSaveItems>> LoadAllAsync() = 0;
    virtual Engine::Task<EGSResponse<>> DeleteAsync(std::string key) = 0;
    virtual Engine::Task<EGSResponse<std::vector<std::string>>> ListAllKeysAsync() = 0;

    virtual Engine::Task<EGSResponse<>> SavePublicAsync(CloudSaveData data) = 0;
    virtual Engine::Task<EGSResponse<CloudSaveItems>> LoadPublicAsync(std::string playerId, CloudSaveKeys keys) = 0;
    virtual Engine::Task<EGSResponse<std::vector<std::string>>> ListPublicKeysAsync() = 0;
};

// Adapts one backend. Its operations never throw. Errors are returned with the backend's error code.
class ACloudSaveProvider : public Engine::Component, public ICloudSaveProvider {
public:
    // Adds the services that must exist before this provider is used.
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}
    virtual Engine::Task<> InitializeAsync() { co_return; }
};

}  // namespace Orvo::CloudSave
