/*
 * Connects the game with the chosen cloud provider. Loading initializes the provider, after its
 * dependencies were added to those of the manager, and uploads are passed on to it and their
 * results dispatched. It also separates the player's own progress from changes that the game makes
 * by itself.
 */
#include "services/cloud/BaseCloudSaveManager.h"

#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"

namespace Orvo::CloudSave {

void ICloudSaveData::ChangeAutomatically(Engine::FunctionRef<void()> change) {
    Engine::Ref<ICloudSaveData> cloud = Core::AGame::Service<ICloudSaveData>();
    // Records what the player did until now, before `change` adds to it. In a nested call the flag
    // is already true, so the outer call's changes up to here count as automatic too.
    if (cloud) cloud->TrackProgress(_isChangingAutomatically);
    {
        Engine::Busy changing(_isChangingAutomatically);
        change();
    }
    if (cloud) cloud->TrackProgress(true);
}

Engine::Task<> BaseCloudSaveManager::LoadRoutine(Loader::ProgressCallback) {
    if (!_provider) throw std::runtime_error("CloudSaveProvider is not assigned");
    co_await _provider->InitializeAsync();
}

void BaseCloudSaveManager::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    // A missing provider is skipped here, and LoadRoutine reports it.
    if (_provider) _provider->PopulateDependencies(dependencies);
}

Engine::Task<EGSResponse<>> BaseCloudSaveManager::SaveDataToCloud(CloudSaveData data) {
    EGSResponse<> response = co_await _provider->SaveAsync(std::move(data));
    // Listeners hear the result before the caller of SaveDataToCloud continues.
    _saveDataSaved.Dispatch(response.Sucessfull);
    co_return response;
}

void BaseCloudSaveManager::Describe(Engine::TypeBuilder<BaseCloudSaveManager>& type) {
    type.Base<Core::ABaseServiceManager>();
    type.Field<&BaseCloudSaveManager::_provider>();
}

}  // namespace Orvo::CloudSave
