#pragma once

#include "services/cloud/ACloudSaveProvider.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::EngineGameServices {

// Keeps the player's things at the backend. He has to be signed in.
class EGSCloudSaveProvider : public CloudSave::ACloudSaveProvider {
public:
    static void Describe(Engine::TypeBuilder<EGSCloudSaveProvider>& type);
    using Response = CloudSave::CloudSaveResponse<>;
    using Keys = CloudSave::CloudSaveKeys;
    using Items = CloudSave::CloudSaveResponse<CloudSave::CloudSaveItems>;
    using KeyList = CloudSave::CloudSaveResponse<std::vector<std::string>>;

    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

    Engine::Task<Response> SaveAsync(CloudSave::CloudSaveData data) override { return Save(PlayerArea::Private, std::move(data)); }
    Engine::Task<Items> LoadAsync(Keys keys) override { return Load(PlayerArea::Private, "", std::move(keys)); }
    Engine::Task<Items> LoadAllAsync() override { return Load(PlayerArea::Private, "", std::nullopt); }
    Engine::Task<Response> DeleteAsync(std::string key) override;
    Engine::Task<KeyList> ListAllKeysAsync() override { return ListKeys(PlayerArea::Private); }
    Engine::Task<Response> SavePublicAsync(CloudSave::CloudSaveData data) override { return Save(PlayerArea::Public, std::move(data)); }
    Engine::Task<Items> LoadPublicAsync(std::string playerId, Keys keys) override { return Load(PlayerArea::Public, std::move(playerId), std::move(keys)); }
    Engine::Task<KeyList> ListPublicKeysAsync() override { return ListKeys(PlayerArea::Public); }

protected:
    std::pair<CloudSave::CloudSaveErrorType, int> MapException(const std::exception_ptr& exception) const override;

private:
    template <class T>
    Engine::Task<CloudSave::CloudSaveResponse<T>> Ask(std::function<Engine::Task<T>(ABackend&)> request);
    Engine::Task<Response> Save(PlayerArea area, CloudSave::CloudSaveData data);
    Engine::Task<Items> Load(PlayerArea area, std::string playerId, std::optional<Keys> keys);
    Engine::Task<KeyList> ListKeys(PlayerArea area);
};

}  // namespace Orvo::EngineGameServices
