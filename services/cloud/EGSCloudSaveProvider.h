/*
 * Offers the private and the public area of the player's data through one interface. Most
 * overrides only choose the area and the arguments, and Save, Load and ListKeys do the work for
 * both areas. Each result is a response, so callers have to check Sucessfull before they rely on
 * the value.
 */
#pragma once

#include "services/cloud/ICloudSaveProvider.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::EngineGameServices {

// Stores the player's data at the backend. The player must be signed in.
class EGSCloudSaveProvider : public CloudSave::ACloudSaveProvider {
public:
    using Response = EGSResponse<>;
    using Keys = CloudSave::CloudSaveKeys;
    using Items = EGSResponse<CloudSave::CloudSaveItems>;
    using KeyList = EGSResponse<std::vector<std::string>>;

    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

    Engine::Task<Response> SaveAsync(CloudSave::CloudSaveData data) override { return Save(PlayerArea::Private, std::move(data)); }
    Engine::Task<Items> LoadAsync(Keys keys) override { return Load(PlayerArea::Private, "", std::move(keys)); }
    Engine::Task<Items> LoadAllAsync() override { return Load(PlayerArea::Private, "", std::nullopt); }
    // Takes no area, unlike saving and loading: the backend gets the key alone.
    Engine::Task<Response> DeleteAsync(std::string key) override;
    Engine::Task<KeyList> ListAllKeysAsync() override { return ListKeys(PlayerArea::Private); }
    Engine::Task<Response> SavePublicAsync(CloudSave::CloudSaveData data) override { return Save(PlayerArea::Public, std::move(data)); }
    Engine::Task<Items> LoadPublicAsync(std::string playerId, Keys keys) override {
        return Load(PlayerArea::Public, std::move(playerId), std::move(keys));
    }
    Engine::Task<KeyList> ListPublicKeysAsync() override { return ListKeys(PlayerArea::Public); }

private:
    Engine::Task<Response> Save(PlayerArea area, CloudSave::CloudSaveData data);
    // Without `keys` the request isn't limited to certain items, which LoadAllAsync and ListKeys
    // use. An empty list is still passed on as a list.
    Engine::Task<Items> Load(PlayerArea area, std::string playerId, std::optional<Keys> keys);
    Engine::Task<KeyList> ListKeys(PlayerArea area);
};

}  // namespace Orvo::EngineGameServices
