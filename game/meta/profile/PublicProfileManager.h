#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/time/DateTime.h"
#include "game/meta/profile/APublicProfileDataProvider.h"
#include "services/cloud/ICloudSaveProvider.h"

namespace Orvo::CloudSave {
class ASyncTrigger;
class BaseCloudSaveManager;
}  // namespace Orvo::CloudSave

namespace Entities::Profile {

using PublicProfile::APublicProfileDataProvider;
using PublicProfile::PublicProfileFetchResult;

// Shows the player to others, and others to him: it sends the sections that have changed to the public part of the cloud, and fetches those of
// any player. What was fetched is good for a few minutes.
class PublicProfileManager : public Orvo::Loader::ALoadableServiceManager<PublicProfileManager> {
public:
    static constexpr const char* KEY_PREFIX = "pp_";
    static void Describe(Engine::TypeBuilder<PublicProfileManager>& type);

    bool IsDirty() const;
    // True when the cloud has everything.
    Engine::Task<bool> UploadPublicProfile();
    // Another save goes on, or another player. What the cloud shows of him may be from before.
    void SendAllAnew();

    std::string PlayerName() const;
    // With the name that he has now.
    Orvo::Utils::SafeSignal<const std::string&> NameChangedSignal;
    bool IsLocalPlayer(const std::string& playerId) const;
    PublicProfileFetchResult BuildLocalProfile() const;
    // None when the cloud doesn't answer.
    Engine::Task<std::optional<PublicProfileFetchResult>> FetchPlayerProfile(std::string playerId);
    // Just one section, past the memory.
    template <class T>
    Engine::Task<std::shared_ptr<T>> FetchPlayerProfileSection(std::string playerId, std::string key) {
        co_return std::dynamic_pointer_cast<T>(co_await FetchSection(std::move(playerId), std::move(key)));
    }
    // What was fetched not long ago; none otherwise.
    const PublicProfileFetchResult* TryGetCachedProfile(const std::string& playerId) const;
    void InvalidateCache(const std::string& playerId) { _cache.erase(playerId); }
    void InvalidateCache() { _cache.clear(); }

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    struct CachedProfile {
        PublicProfileFetchResult Data;
        Orvo::DateTime FetchTime;
    };
    static constexpr std::size_t MaxSectionLength = 64 * 1024;

    Orvo::CloudSave::BaseCloudSaveManager* Cloud() const;
    Engine::Task<> CheckServer();
    Engine::Task<Orvo::EngineGameServices::EGSResponse<>> Send(Orvo::CloudSave::CloudSaveData payload);
    void OnNameChanged(const std::string& name) { NameChangedSignal.Dispatch(name); }
    // Others know him by the name that his save has.
    Engine::Task<> SendName();
    void OnOwnNameChanged() { SendName(); }
    void InitializeSyncTriggers();
    void OnSyncTriggered(Orvo::CloudSave::ASyncTrigger& trigger);
    Engine::Task<PublicProfile::Section> FetchSection(std::string playerId, std::string key);
    PublicProfile::Section Read(const APublicProfileDataProvider& provider, const std::string& text, const std::string& playerId) const;

    float _cacheTtlSeconds = 300;
    std::vector<std::shared_ptr<APublicProfileDataProvider>> _dataProviders;
    std::vector<std::shared_ptr<Orvo::CloudSave::ASyncTrigger>> _syncTriggers;
    std::map<std::string, CachedProfile> _cache;
    bool _isUploading = false;
    bool _isSendingName = false;
};

}  // namespace Entities::Profile
