#include "services/cloud/backend/ABackend.h"

#include <nlohmann/json.hpp>
#include <random>

#include "engine/Log.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"

namespace Orvo::EngineGameServices {

using CloudSave::CloudSaveItems;
using CloudSave::CloudSaveKeys;
using Engine::Task;

std::optional<std::string> PlayerInfo::FindIdentity(std::string_view typeId) const {
    auto found = std::ranges::find(Identities, typeId, &PlayerIdentity::TypeId);
    return found == Identities.end() ? std::nullopt : std::optional(found->UserId);
}

std::filesystem::path ABackend::SessionFile(std::string_view profile) {
    return Engine::Paths::PersistentData() / "sessions" / fmt::format("{}.json", profile);
}

std::string ABackend::NewSecret() {
    std::random_device random;
    std::string secret;
    for (int i = 0; i < 8; ++i) secret += fmt::format("{:08x}", random());
    return secret;
}

void ABackend::OnCreate() {
    Component::OnCreate();
    SwitchProfile(_profile);
}

// Accounts

// Only this user of the device may read it.
void ABackend::Keep(StoredPlayer player) {
    std::filesystem::path file = SessionFile(_profile);
    std::filesystem::create_directories(file.parent_path());
    std::filesystem::permissions(file.parent_path(), std::filesystem::perms::owner_all);
    Engine::WriteFile(file, Engine::JsonSerializer().Write(player));
    _player = std::move(player);
}

void ABackend::SwitchProfile(const std::string& profileName) {
    auto isPlain = [](unsigned char letter) { return std::isalnum(letter) || letter == '-' || letter == '_'; };
    if (profileName.empty() || profileName.size() > 30 || !std::ranges::all_of(profileName, isPlain)) {
        throw RequestFailedError(BackendError::InvalidProfile, "A profile is named by up to 30 letters, digits, - and _");
    }
    if (_isSignedIn) throw RequestFailedError(BackendError::InvalidUserState, "The profile can't change while a player is signed in");
    _profile = profileName;
    _player = {};
    std::optional<std::string> stored = Engine::ReadFile(SessionFile(_profile));
    if (stored) Engine::Guarded("[Backend] The stored session", [&] { _player = Engine::JsonSerializer().Read<StoredPlayer>(*stored); });
}

Task<> ABackend::Begin(Task<Session> request) {
    Session session;
    try {
        session = co_await std::move(request);
    } catch (const RequestFailedError& error) {
        SignInFailed.Dispatch(error);
        throw;
    }
    Keep({session.PlayerId, session.PlayerName, session.SessionToken.empty() ? _player.SessionToken : session.SessionToken});
    _accessToken = session.AccessToken;
    _lastNotificationDate = session.LastNotificationDate;
    _isSignedIn = true;
    _playerInfo = {};
    SignedIn.Dispatch();
}

Task<> ABackend::SignInAnonymously(SignInOptions options) {
    if (!SessionTokenExists()) {
        if (!options.CreateAccount) throw RequestFailedError(BackendError::NoActiveSession, "There is no player to sign in");
        Keep({"", "", NewSecret()});
    }
    co_await Begin(RequestSession(_player.SessionToken, options.CreateAccount));
}

Task<> ABackend::SignInWithPlatform(PlatformProof proof, SignInOptions options) {
    co_await Begin(RequestSession(std::move(proof), options.CreateAccount));
}

void ABackend::SignOut(bool clearCredentials) {
    _accessToken.clear();
    _playerInfo = {};
    if (clearCredentials) Keep({});
    if (std::exchange(_isSignedIn, false)) SignedOut.Dispatch();
}

void ABackend::ClearSessionToken() { Keep({_player.Id, _player.Name, ""}); }

void ABackend::RequireSession() const {
    if (!_isSignedIn) throw RequestFailedError(BackendError::NoActiveSession, "No player is signed in");
    if (_accessToken.empty()) throw RequestFailedError(BackendError::InvalidAccessToken, "The session has expired");
}

void ABackend::Expire() {
    if (!std::exchange(_accessToken, {}).empty()) Expired.Dispatch();
}

template <class T>
Task<T> ABackend::Checked(Task<T> request) {
    std::string token = _accessToken;
    try {
        if constexpr (std::is_void_v<T>) co_await std::move(request);
        else co_return co_await std::move(request);
    } catch (const RequestFailedError& error) {
        // An answer to what the session before this one has asked says nothing about this one.
        if (error.ErrorCode == BackendError::InvalidAccessToken && token == _accessToken) Expire();
        throw;
    }
}

Task<> ABackend::LinkWithPlatform(PlatformProof proof, LinkOptions options) {
    RequireSession();
    co_return co_await Checked(RequestLink(std::move(proof), options.ForceLink));
}

Task<> ABackend::UnlinkPlatform(std::string provider) {
    RequireSession();
    co_return co_await Checked(RequestUnlink(std::move(provider)));
}

Task<PlayerInfo> ABackend::GetPlayerInfo() {
    RequireSession();
    co_return _playerInfo = co_await Checked(RequestPlayerInfo());
}

Task<std::string> ABackend::UpdatePlayerName(std::string name) {
    Engine::Json answer = Engine::Json::parse(co_await Call("rename", {{"name", name}}));
    StoredPlayer player = _player;
    player.Name = answer.get<std::string>();
    Keep(player);
    PlayerNameChanged.Dispatch(player.Name);
    co_return player.Name;
}

Task<std::vector<BackendNotification>> ABackend::GetNotifications() {
    co_return Engine::JsonSerializer().Read<std::vector<BackendNotification>>(co_await Call("notifications", Engine::Json::object()));
}

Task<> ABackend::DeleteAccount() {
    RequireSession();
    co_return co_await Checked(RequestDeletion());
}

// Things and functions

Task<> ABackend::SaveItems(PlayerArea area, CloudSave::CloudSaveData data) {
    RequireSession();
    co_return co_await Checked(RequestSave(area, std::move(data)));
}

Task<CloudSaveItems> ABackend::LoadItems(PlayerArea area, std::string playerId, std::optional<CloudSaveKeys> keys) {
    RequireSession();
    if (playerId.empty()) playerId = _player.Id;
    co_return co_await Checked(RequestItems(area, std::move(playerId), std::move(keys)));
}

Task<> ABackend::DeleteItem(std::string key) {
    RequireSession();
    co_return co_await Checked(RequestItemDeletion(std::move(key)));
}

Task<std::string> ABackend::Call(std::string function, Engine::Json arguments) {
    RequireSession();
    co_return co_await Checked(RequestCall(std::move(function), std::move(arguments)));
}

void ABackend::StoredPlayer::Describe(Engine::TypeBuilder<StoredPlayer>& type) {
    type.Saved("id", &StoredPlayer::Id);
    type.Saved("name", &StoredPlayer::Name);
    type.Saved("sessionToken", &StoredPlayer::SessionToken);
}
void BackendNotification::Describe(Engine::TypeBuilder<BackendNotification>& type) {
    type.Saved("id", &BackendNotification::Id);
    type.Saved("caseId", &BackendNotification::CaseId);
    type.Saved("message", &BackendNotification::Message);
    type.Saved("playerId", &BackendNotification::PlayerId);
    type.Saved("projectId", &BackendNotification::ProjectId);
    type.Saved("type", &BackendNotification::Type);
    type.Saved("createdAt", &BackendNotification::CreatedAt);
}

}  // namespace Orvo::EngineGameServices
