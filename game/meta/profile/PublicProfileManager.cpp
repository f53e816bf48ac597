/*
 * Publishes the player's name and profile sections in the cloud and reads the sections of other
 * players. Each data provider handles one section and keeps its dirty flag in the preferences, so
 * unsent changes survive a restart. Sync triggers start an upload of the dirty sections, and a
 * flag is cleared after a successful upload if the section hasn't changed since. Fetching takes
 * the local player's sections directly from the providers and those of others from the cloud, with
 * a cache for whole profiles.
 */
#include "game/meta/profile/PublicProfileManager.h"

#include "engine/callbacks/Busy.h"
#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "game/meta/profile/IProfileManager.h"
#include "services/account/IPlayerAccount.h"
#include "services/cloud/ASyncTrigger.h"
#include "services/cloud/BaseCloudSaveManager.h"

namespace Entities::PublicProfile {

namespace Preferences = Engine::Preferences;

// Returns true if the section has changed since its last upload, or if it was never uploaded.
bool APublicProfileDataProvider::IsDirty() const { return Preferences::GetInt(DirtyPrefsKey(), 1) == 1; }
void APublicProfileDataProvider::SetDirty(bool isDirty) {
    // A missing key reads as dirty, so Has is needed to store the first value even if it is also
    // dirty. Otherwise, an unchanged flag isn't written again.
    if (Preferences::Has(DirtyPrefsKey()) && IsDirty() == isDirty) return;
    Preferences::SetInt(DirtyPrefsKey(), isDirty);
    Preferences::Save();
}

}  // namespace Entities::PublicProfile

namespace Entities::Profile {

using Orvo::Accounts::IPlayerAccount;
using Orvo::CloudSave::BaseCloudSaveManager;
using Orvo::Core::AGame;
using PublicProfile::Section;

void PublicProfileManager::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    dependencies.insert(typeid(IPlayerAccount));
    dependencies.insert(typeid(IProfileManager));
    dependencies.insert(typeid(Orvo::CloudSave::ICloudSaveData));
}

// Returns null if the cloud service is missing or isn't a BaseCloudSaveManager. Uploads and
// fetches of other players then give up.
BaseCloudSaveManager* PublicProfileManager::Cloud() const {
    return Engine::As<BaseCloudSaveManager>(AGame::Service<Orvo::CloudSave::ICloudSaveData>());
}

Engine::Task<> PublicProfileManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    auto* account = AGame::Service<IPlayerAccount>();
    if (account) account->NameChangedSignal().AddListener({&NameChangedSignal, &Orvo::Utils::SafeSignal<const std::string&>::Dispatch});
    if (auto* profile = AGame::Service<IProfileManager>()) profile->OnNameChanged().AddListener({this, &PublicProfileManager::SendName});
    for (const auto& provider : _dataProviders) provider->Register();
    // Doesn't wait for the answers of the server, because they would delay every start of the game.
    SendName();
    CheckServer();
    AGame::WhenLoadedPromise().Then({this, &PublicProfileManager::InitializeSyncTriggers});
    co_return;
}

Engine::Task<> PublicProfileManager::SendName() {
    auto* account = AGame::Service<IPlayerAccount>();
    // One request at a time: a call during a running one returns here, and the loop of the running
    // one picks up the new name.
    if (!account || account->PlayerId().empty() || _isSendingName) co_return;  // the player may have deleted the account
    Engine::Busy sending(_isSendingName);
    auto ownName = [account] {
        auto* profile = AGame::Service<IProfileManager>();
        return profile && profile->HasChosenName() ? profile->GetName() : account->FallBackUserName();
    };
    // Sends the name again if the player has chosen another one during the request. Stops if the player is switching to another account, because that
    // account must not get this name.
    for (std::string sentName; sentName != ownName() && !account->IsLeaving();) {
        sentName = ownName();
        if (account->HasChangedName() && account->PlayerName() == sentName) co_return;
        // A failed request ends the loop. The next sync trigger calls SendName again.
        if (!co_await account->ChangePlayerName(sentName)) co_return;
    }
}

// Marks sections that are missing in the cloud as changed, so that the next upload sends them. If the cloud doesn't answer, marks all sections.
Engine::Task<> PublicProfileManager::CheckServer() {
    if (!Cloud()) co_return;
    auto keys = co_await Cloud()->ListPublicKeys();
    if (!keys.Sucessfull) {
        Debug::LogWarning("[PublicProfile] Could not list public keys on load: " + keys.FailureReason + ". All providers marked dirty.", this);
    }
    for (const auto& provider : _dataProviders) {
        // The list of keys is searched only after a successful answer. Marks are added here but
        // not removed, so a section with unsent changes stays dirty although its key is in the
        // cloud.
        bool isPublished = keys.Sucessfull && std::ranges::find(keys.Value, KEY_PREFIX + provider->Key()) != keys.Value.end();
        if (!isPublished) provider->MarkDirty();
    }
}

void PublicProfileManager::InitializeSyncTriggers() {
    for (const auto& trigger : _syncTriggers) {
        trigger->ClearEvents();
        trigger->Register();
        trigger->OnSyncTriggered.AddListener({this, &PublicProfileManager::OnSyncTriggered});
    }
}

void PublicProfileManager::OnDestroy() {
    ALoadableServiceManager::OnDestroy();
    for (const auto& trigger : _syncTriggers) trigger->Unregister();
    for (const auto& provider : _dataProviders) provider->Unregister();
}

bool PublicProfileManager::IsDirty() const {
    return std::ranges::any_of(_dataProviders, [](const auto& provider) { return provider->IsDirty(); });
}

void PublicProfileManager::SendAllAgain() {
    for (const auto& provider : _dataProviders) provider->MarkDirty();
}

void PublicProfileManager::OnSyncTriggered() {
    SendName();
    // Changes made during a running upload aren't lost, since their sections stay dirty for a
    // later trigger.
    if (IsDirty() && !_isUploading) UploadPublicProfile();
}

// Keeps _isUploading set until the answer arrives. Cloud() isn't checked here, so the caller must
// have done it.
Engine::Task<Orvo::EngineGameServices::EGSResponse<>> PublicProfileManager::Send(Orvo::CloudSave::CloudSaveData payload) {
    Engine::Busy busy(_isUploading);
    co_return co_await Cloud()->SavePublicDataToCloud(std::move(payload));
}

Engine::Task<bool> PublicProfileManager::UploadPublicProfile() {
    if (!IsDirty()) co_return true;
    if (!Cloud()) co_return false;
    Engine::Ref<PublicProfileManager> self(this);
    Orvo::CloudSave::CloudSaveData payload;
    std::vector<std::pair<std::shared_ptr<APublicProfileDataProvider>, int>> sentSections;
    for (const auto& provider : _dataProviders) {
        if (!provider->IsDirty()) continue;
        // Skips a section that fails, so that the others are still sent.
        try {
            Section data = provider->BuildData();
            if (!data) continue;
            // The right side is evaluated first, so if Write throws, the payload gets no entry for
            // this section.
            payload[KEY_PREFIX + provider->Key()] = provider->Write(*data);
            sentSections.emplace_back(provider, provider->ChangeCount());
        } catch (const std::exception& error) {
            Debug::LogError("[PublicProfile] Skipping the section " + provider->Key() + ": " + error.what(), this);
        }
    }
    // Reached when each dirty section had no data or failed. They keep their flags, but there is
    // nothing to send now, so this doesn't count as a failed upload.
    if (payload.empty()) co_return true;

    auto response = co_await Send(std::move(payload));
    // The manager may have been destroyed during the await, and its members must not be used then.
    if (!self) co_return false;
    if (!response.Sucessfull) {
        Debug::LogWarning("[PublicProfile] Failed to upload profile: " + response.FailureReason, this);
        co_return false;
    }
    for (const auto& [provider, changeCount] : sentSections) {
        // A section sent at change count 4 that is at 5 now was changed during the upload. What
        // was sent is outdated, so it stays dirty.
        if (provider->ChangeCount() == changeCount) provider->ClearDirty();
    }
    for (const auto& trigger : _syncTriggers) trigger->OnDataSynced();
    co_return true;
}

std::string PublicProfileManager::PlayerName() const {
    auto* account = AGame::Service<IPlayerAccount>();
    return account ? account->PlayerName() : "";
}

bool PublicProfileManager::IsLocalPlayer(const std::string& playerId) const {
    auto* account = AGame::Service<IPlayerAccount>();
    // An account without an ID would match an empty playerId, so that case is ruled out first.
    return !playerId.empty() && account && account->PlayerId() == playerId;
}

PublicProfileFetchResult PublicProfileManager::BuildLocalProfile() const {
    PublicProfileFetchResult profile;
    for (const auto& provider : _dataProviders) {
        if (Section data = provider->BuildData()) profile.SetData(provider->Key(), std::move(data));
    }
    return profile;
}

Section PublicProfileManager::Read(const APublicProfileDataProvider& provider, const std::string& text, const std::string& playerId) const {
    try {
        // Checked before parsing, so an oversized text isn't parsed at all. The error goes to the
        // same handler as a failed parse, which returns null and so drops one section instead of
        // the whole profile.
        if (text.size() > MaxSectionLength) throw std::length_error("The section is too long");
        return provider.Read(text);
    } catch (const std::exception& error) {
        Debug::LogWarning(fmt::format("[PublicProfile] Failed to deserialize '{}{}' for {}: {}", KEY_PREFIX, provider.Key(), playerId, error.what()),
                          this);
        return nullptr;
    }
}

// Returns a pointer into the cache, whose entry a later fetch can overwrite, so the caller must
// copy it before any await. An entry that is exactly _cacheTtlSeconds old has expired.
const PublicProfileFetchResult* PublicProfileManager::TryGetCachedProfile(const std::string& playerId) const {
    auto found = _cache.find(playerId);
    if (found == _cache.end()) return nullptr;
    double age = Orvo::TotalOf<std::chrono::seconds>(Orvo::DateTime::UtcNow() - found->second.FetchTime);
    return age < _cacheTtlSeconds ? &found->second.Data : nullptr;
}

// The ID is taken by value, because the coroutine still uses it after the await, when the caller's
// string may be gone.
Engine::Task<std::optional<PublicProfileFetchResult>> PublicProfileManager::FetchPlayerProfile(std::string playerId) {
    if (IsLocalPlayer(playerId)) co_return BuildLocalProfile();
    if (const auto* cached = TryGetCachedProfile(playerId)) co_return *cached;
    if (!Cloud()) co_return std::nullopt;
    Engine::Ref<PublicProfileManager> self(this);
    Orvo::CloudSave::CloudSaveKeys keys;
    for (const auto& provider : _dataProviders) keys.insert(KEY_PREFIX + provider->Key());
    auto response = co_await Cloud()->LoadPublicPlayerData(playerId, std::move(keys));
    if (!self) co_return std::nullopt;
    if (!response.Sucessfull) {
        Debug::LogWarning(fmt::format("[PublicProfile] Failed to fetch profile for {}: {}", playerId, response.FailureReason), this);
        co_return std::nullopt;
    }
    PublicProfileFetchResult profile;
    for (const auto& provider : _dataProviders) {
        auto item = response.Value.find(KEY_PREFIX + provider->Key());
        if (item == response.Value.end()) continue;
        if (Section data = Read(*provider, item->second.value, playerId)) profile.SetData(provider->Key(), std::move(data));
    }
    // Failed requests return before this line and so are tried again on the next call. A profile
    // with missing sections is stored as it is.
    _cache[playerId] = {profile, Orvo::DateTime::UtcNow()};
    co_return profile;
}

// Asks for one section and leaves the cache alone, neither reading nor filling it.
Engine::Task<Section> PublicProfileManager::FetchSection(std::string playerId, std::string key) {
    auto provider = std::ranges::find(_dataProviders, key, [](const auto& candidate) { return candidate->Key(); });
    if (provider == _dataProviders.end()) co_return nullptr;
    if (IsLocalPlayer(playerId)) co_return (*provider)->BuildData();
    if (!Cloud()) co_return nullptr;
    Engine::Ref<PublicProfileManager> self(this);
    // Keeps the provider alive during the await, after which the iterator may no longer be valid.
    std::shared_ptr<APublicProfileDataProvider> reader = *provider;
    auto response = co_await Cloud()->LoadPublicPlayerData(playerId, {KEY_PREFIX + key});
    auto item = response.Value.find(KEY_PREFIX + key);
    if (!self || !response.Sucessfull || item == response.Value.end()) co_return nullptr;
    co_return Read(*reader, item->second.value, playerId);
}

void PublicProfileManager::Describe(Engine::TypeBuilder<PublicProfileManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field("cacheSeconds", &PublicProfileManager::_cacheTtlSeconds).AtLeast(0);
    type.Field("sections", &PublicProfileManager::_dataProviders);
    type.Field<&PublicProfileManager::_syncTriggers>();
}

}  // namespace Entities::Profile
