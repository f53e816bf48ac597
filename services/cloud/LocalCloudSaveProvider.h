#pragma once

#include <filesystem>

#include "services/cloud/ACloudSaveProvider.h"

namespace Orvo::CloudSave {

// What can go wrong with a cloud.
enum class CloudTrouble {
    None = 0,
    Offline = 1,
    Timeout = 2,  // the request arrives, but its answer doesn't
    Refused = 3,
    Conflict = 4,  // another device writes at the same time; reading goes well
    BrokenText = 5,  // what is read has lost its end
};

// A cloud in a file of this machine, shared by all who play here. Designers and tests choose what goes wrong with it.
class LocalCloudSaveProvider : public ACloudSaveProvider {
public:
    static void Describe(Engine::TypeBuilder<LocalCloudSaveProvider>& type);
    static std::filesystem::path FilePath();

    void SetTrouble(CloudTrouble trouble) { _trouble = trouble; }

    Engine::Task<CloudSaveResponse<>> SaveAsync(CloudSaveData data) override { return Save("items", std::move(data)); }
    Engine::Task<CloudSaveResponse<CloudSaveItems>> LoadAsync(CloudSaveKeys keys) override { return Load(PlayerId(), "items", std::move(keys)); }
    Engine::Task<CloudSaveResponse<CloudSaveItems>> LoadAllAsync() override { return Load(PlayerId(), "items", std::nullopt); }
    Engine::Task<CloudSaveResponse<>> DeleteAsync(std::string key) override;
    Engine::Task<CloudSaveResponse<std::vector<std::string>>> ListAllKeysAsync() override { return ListKeys("items"); }
    Engine::Task<CloudSaveResponse<>> SavePublicAsync(CloudSaveData data) override { return Save("public", std::move(data)); }
    Engine::Task<CloudSaveResponse<CloudSaveItems>> LoadPublicAsync(std::string playerId, CloudSaveKeys keys) override {
        return Load(std::move(playerId), "public", std::move(keys));
    }
    Engine::Task<CloudSaveResponse<std::vector<std::string>>> ListPublicKeysAsync() override { return ListKeys("public"); }

protected:
    std::pair<CloudSaveErrorType, int> MapException(const std::exception_ptr& exception) const override;

private:
    static std::string PlayerId();
    Engine::Task<CloudSaveResponse<>> Save(std::string area, CloudSaveData data);
    Engine::Task<CloudSaveResponse<CloudSaveItems>> Load(std::string playerId, std::string area, std::optional<CloudSaveKeys> keys);
    Engine::Task<CloudSaveResponse<std::vector<std::string>>> ListKeys(std::string area);

    template <class Response, class Work>
    Engine::Task<Response> Request(bool writes, Work work);
    void RefuseIfInTrouble(bool writes) const;

    CloudTrouble _trouble = CloudTrouble::None;
    float _answerSeconds = 0;
    float _timeoutSeconds = 10;
};

}  // namespace Orvo::CloudSave
