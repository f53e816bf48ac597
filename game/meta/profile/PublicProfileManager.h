#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/time/DateTime.h"
#include "game/meta/profile/APublicProfileDataProvider.h"
#include "services/Fwd.h"
#include "services/cloud/ICloudSaveProvider.h"

namespace Entities::Profile {

using PublicProfile::APublicProfileDataProvider;
using PublicProfile::PublicProfileFetchResult;

// Uploads the changed sections of the local player's public profile to the cloud, and fetches the profiles of other players. Fetched profiles are
// cached for a few minutes.
class PublicProfileManager : public Orvo::Loader::ALoadableServiceManager<PublicProfileManager> {
public:
    static constexpr const char* KEY_PREFIX = "pp_";
    static void Describe(Engine::TypeBuilder<PublicProfileManager>& type);

    bool IsDirty() const;
    // Uploads the changed sections. Returns false if they couldn't be sent. Skips sections that can't be created; they still count as changed.
    Engine::Task<bool> UploadPublicProfile();
    // Marks all sections as changed. Call this after the save or the player has changed, because the cloud may contain older data.
    void SendAllAgain();

    std::string PlayerName() const;
    // Sent with the new name.
    Orvo::Utils::SafeSignal<const std::string&> NameChangedSignal;
    bool IsLocalPlayer(const std::string& playerId) const;
    PublicProfileFetchResult BuildLocalProfile() const;
    // Fetches the public profile of a player. Returns nullopt if the cloud doesn't answer.
    Engine::Task<std::optional<PublicProfileFetchResult>> FetchPlayerProfile(std::string playerId);
    // Fetches a single section and ignores the cache. Returns null if that fails.
    template <class T>
    Engine::Task<std::shared_ptr<T>> FetchPlayerProfileSection(std::string playerId, std::string key) {
        co_return std::dynamic_pointer_cast<T>(co_await FetchSection(std::move(playerId), std::move(key)));
    }
    // Returns the cached profile, or null if there is none or it is too old.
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
    // Sends the name in the save to the backend, because other players see the name that is stored there.
    Engine::Task<> SendName();
    void InitializeSyncTriggers();
    void OnSyncTriggered();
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
