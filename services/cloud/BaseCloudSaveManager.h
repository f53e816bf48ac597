#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "services/cloud/ICloudSaveProvider.h"

namespace Orvo::CloudSave {

// The player's data in the cloud. Responses contain the error codes of the backend.
class ICloudSaveData : public Core::IService {
public:
    // Dispatched after each SaveDataToCloud, with whether it succeeded.
    virtual Engine::Signal<bool>& SaveDataSavedSignal() = 0;

    virtual Engine::Task<EGSResponse<>> SaveDataToCloud(CloudSaveData data) = 0;
    virtual Engine::Task<EGSResponse<CloudSaveItems>> LoadDataFromCloud(CloudSaveKeys keys) = 0;
    virtual Engine::Task<EGSResponse<CloudSaveItems>> LoadAllDataFromCloud() = 0;
    virtual Engine::Task<EGSResponse<>> DeleteDataOnCloud(std::string key) = 0;
    virtual Engine::Task<EGSResponse<std::vector<std::string>>> RetrieveAllKeys() = 0;
    virtual Engine::Task<EGSResponse<>> SavePublicDataToCloud(CloudSaveData data) = 0;
    virtual Engine::Task<EGSResponse<CloudSaveItems>> LoadPublicPlayerData(std::string playerId, CloudSaveKeys keys) = 0;
    // Discards the local state, so that the next start loads the save from the cloud.
    virtual void InvalidateData() {}

    // Records whether the player has made progress since the last call. If isAutomatic is true, the changes since then don't count as progress,
    // because the player didn't play for them.
    virtual void TrackProgress(bool isAutomatic = false) {}
    // Calls `change`. Changes of the save during this call don't count as the player's progress. Used for rewards that the game grants automatically:
    // those of ended letters and seasons, and those that another device has earned.
    static void ChangeAutomatically(Engine::FunctionRef<void()> change);
    static bool IsChangingAutomatically() { return _isChangingAutomatically; }

private:
    static inline bool _isChangingAutomatically = false;
};

// Forwards all requests to the provider that designers chose.
class BaseCloudSaveManager : public Loader::ALoadableServiceManager<ICloudSaveData>, public ICloudSaveData {
public:
    static void Describe(Engine::TypeBuilder<BaseCloudSaveManager>& type);

    ACloudSaveProvider* Provider() const { return _provider.Get(); }
    void SetProvider(ACloudSaveProvider* provider) { _provider = provider; }

    Engine::Signal<bool>& SaveDataSavedSignal() override { return _saveDataSaved; }
    Engine::Task<EGSResponse<>> SaveDataToCloud(CloudSaveData data) override;
    Engine::Task<EGSResponse<CloudSaveItems>> LoadDataFromCloud(CloudSaveKeys keys) override { return _provider->LoadAsync(std::move(keys)); }
    Engine::Task<EGSResponse<CloudSaveItems>> LoadAllDataFromCloud() override { return _provider->LoadAllAsync(); }
    Engine::Task<EGSResponse<>> DeleteDataOnCloud(std::string key) override { return _provider->DeleteAsync(std::move(key)); }
    Engine::Task<EGSResponse<std::vector<std::string>>> RetrieveAllKeys() override { return _provider->ListAllKeysAsync(); }
    Engine::Task<EGSResponse<>> SavePublicDataToCloud(CloudSaveData data) override { return _provider->SavePublicAsync(std::move(data)); }
    Engine::Task<EGSResponse<CloudSaveItems>> LoadPublicPlayerData(std::string playerId, CloudSaveKeys keys) override {
        return _provider->LoadPublicAsync(std::move(playerId), std::move(keys));
    }
    Engine::Task<EGSResponse<std::vector<std::string>>> ListPublicKeys() { return _provider->ListPublicKeysAsync(); }

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    Engine::Ref<ACloudSaveProvider> _provider;
    Utils::SafeSignal<bool> _saveDataSaved;
};

}  // namespace Orvo::CloudSave
