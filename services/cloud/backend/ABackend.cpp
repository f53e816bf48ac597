/*
 * Keeps a player signed in to the game server and sends requests in that player's name. The player
 * and the session token come from the current profile's file. A sign-in replaces them with the
 * server's answer, and StorePlayer updates the file before the copy in memory. Requests for data
 * and account changes go through Call, which needs an access token and drops answers for a player
 * who is no longer the current one. The access token is never written to the file, so each start
 * of the game has to sign in again.
 */
#include "services/cloud/backend/ABackend.h"

#include <nlohmann/json.hpp>
#include <random>

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"
#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "services/web/InBackground.h"

namespace Orvo::EngineGameServices {

using CloudSave::CloudSaveItems;
using CloudSave::CloudSaveKeys;
using Engine::Json;
using Engine::Task;

std::optional<std::string> PlayerInfo::FindIdentity(std::string_view typeId) const {
    auto found = std::ranges::find(Identities, typeId, &PlayerIdentity::TypeId);
    return found == Identities.end() ? std::nullopt : std::optional(found->UserId);
}

std::filesystem::path ABackend::SessionFile(std::string_view profile) {
    return Engine::Paths::PersistentData() / "sessions" / fmt::format("{}.json", profile);
}

// Joins eight random numbers, each padded to eight hex digits, so 255 becomes 000000ff. Without
// the padding, the length of 64 characters would vary.
std::string ABackend::NewSecret() {
    std::random_device random;
    std::string secret;
    for (int i = 0; i < 8; ++i) secret += fmt::format("{:08x}", random());
    return secret;
}

void ABackend::OnCreate() {
    Component::OnCreate();
    ReadPlayer();
}

// The server's time

static constexpr const char* ClockErrorKey = "Clock error";

static TimeSpan SinceBoot() { return std::chrono::round<TimeSpan>(std::chrono::duration<double>(Engine::Time::SinceBoot())); }

DateTime ABackend::Now() {
    auto* backend = Core::AGame::Service<ABackend>();
    return backend ? backend->ServerTime() : DateTime::UtcNow();
}

bool ABackend::IsNowCertain() {
    auto* backend = Core::AGame::Service<ABackend>();
    return !backend || backend->IsServerTimeKnown();
}

// Shifts a server time by the difference between the two clocks. If the server says 12:00 while
// the device shows 12:05, an event at 12:30 server time becomes 12:35 on the device.
std::optional<DateTime> ABackend::ToDeviceClock(const std::optional<DateTime>& serverTime) {
    return serverTime ? std::optional(DateTime::Now() + (serverTime->ToUtc() - Now())) : std::nullopt;
}

DateTime ABackend::ServerTime() const {
    // Once the server has told the time, only the time since boot is added, so changing the
    // device's clock has no effect. Until then, the device's clock is corrected by the error that
    // was last stored, or by nothing if there is none.
    if (_bootTime) return *_bootTime + SinceBoot();
    return DateTime::UtcNow() + ParseTimeSpan(Engine::Preferences::GetString(ClockErrorKey)).value_or(TimeSpan::zero());
}

void ABackend::SetServerTime(const DateTime& now) {
    bool isFirst = !_bootTime;
    // Must be computed before _bootTime is replaced, because ServerTime depends on it. Afterwards
    // the difference would be about zero, and listeners wouldn't learn of a correction.
    TimeSpan correction = now - ServerTime();
    // If the server says 12:00 two hours after boot, this becomes 10:00. If the device's clock
    // shows 11:57 at that moment, an error of three minutes is stored below for the next start.
    _bootTime = now - SinceBoot();
    Engine::Preferences::SetString(ClockErrorKey, ToText(std::chrono::round<std::chrono::seconds>(now - DateTime::UtcNow())));
    if (isFirst || std::chrono::abs(correction) > std::chrono::minutes(1)) ServerTimeCorrected.Dispatch();
}

// Accounts

// Stores the player, and throws if the file can't be written. If the file already contains the same session token, only logs the error, because the
// player can then be restored.
void ABackend::StorePlayer(StoredPlayer player) {
    bool isSameToken = !player.SessionToken.empty() && player.SessionToken == _player.SessionToken;
    // A player who isn't kept exists only in memory, so neither branch touches the file.
    if (_isKept && isSameToken) Engine::Guarded("[Backend] Storing the player", [&] { Write(player); });
    else if (_isKept) Write(player);
    // Not reached if Write throws, so the player in memory stays the previous one.
    _player = std::move(player);
}

// Writes the player and the secret session token into a file, in a folder that only the current user of this machine can access. Writes the file twice, so
// that the previous file has the same content: an older one could contain another player, or a token that isn't valid any more.
void ABackend::Write(const StoredPlayer& player) {
    std::string text = Engine::JsonSerializer().Write(player);
    if (text == _written) return;
    std::filesystem::path folder = _file->Path().parent_path();
    Engine::MakeFolder(folder);
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
    _file->Write(text);
    // Set only after the first write has succeeded. If that one throws, the next call with the
    // same player isn't skipped by the comparison above.
    _written = text;
    Engine::Guarded("[Backend] Writing a second copy of the player", [&] { _file->Write(text); });
}

void ABackend::SwitchProfile(const std::string& profileName) {
    // The name becomes part of a file name, so dots and slashes are excluded. The parameter is an
    // unsigned char because std::isalnum is undefined for negative values.
    auto isPlain = [](unsigned char letter) { return std::isalnum(letter) || letter == '-' || letter == '_'; };
    if (profileName.empty() || profileName.size() > 30 || !std::ranges::all_of(profileName, isPlain)) {
        throw RequestFailedError(BackendError::InvalidProfile, "A profile is named by up to 30 letters, digits, - and _");
    }
    if (_isSignedIn) throw RequestFailedError(BackendError::InvalidUserState, "The profile can't change while a player is signed in");
    _profile = profileName;
    ReadPlayer();
}

void ABackend::KeepPlayer() {
    // Written before the flag is set, so if this throws, the player remains one who isn't kept and
    // the call can be repeated.
    if (!_isKept) Write(_player);
    _isKept = true;
}

void ABackend::ReadPlayer() {
    using State = Engine::RecoverableFile::State;
    _file = std::make_unique<Engine::RecoverableFile>(SessionFile(_profile));
    _player = {};
    _isKept = true;
    std::string stored;
    State state = _file->Load([&](const std::string& text) {
        _player = Engine::JsonSerializer().Read<StoredPlayer>(text);
        stored = text;
    });
    // If the file wasn't whole, the empty text makes the next Write store the player even if
    // nothing has changed.
    _written = state == State::Whole ? stored : "";
    // A lost file can't tell whether the player was linked, so a link is assumed until a sign-in
    // or GetPlayerInfo replaces the player.
    _player.IsLinked |= state == State::Lost;
}

Task<> ABackend::CompleteSignIn(Task<Session> request, bool isKept, bool isLinked) {
    Session session;
    _isRefused = false;
    try {
        session = co_await std::move(request);
    } catch (const RequestFailedError& error) {
        _isRefused = error.ErrorCode >= BackendError::InvalidUserState;  // the codes for accounts begin there
        SignInFailed.Dispatch(error);
        throw;
    }
    // Must precede StorePlayer, which uses it to decide whether the session is written to the
    // file. A failed request leaves the previous value.
    _isKept = isKept;
    // An answer without a session token keeps the current one. An earlier link is carried over
    // only if the ID is the same, since another player's link says nothing about this one.
    StorePlayer({.Id = session.PlayerId,
                 .Name = session.PlayerName,
                 .SessionToken = session.SessionToken.empty() ? _player.SessionToken : session.SessionToken,
                 .IsLinked = isLinked || (_player.IsLinked && _player.Id == session.PlayerId)});
    _accessToken = session.AccessToken;
    _lastNotificationDate = session.LastNotificationDate;
    _isSignedIn = true;
    _playerInfo = {};
    // Comes last, so that listeners find the new player and access token in place and can send
    // requests at once.
    SignedIn.Dispatch();
}

Task<> ABackend::SignInAnonymously(SignInOptions options) {
    if (!SessionTokenExists()) {
        if (!options.CreateAccount) throw RequestFailedError(BackendError::NoActiveSession, "There is no player to sign in");
        // The token is stored before the request. If the answer gets lost, the next attempt sends
        // the same token instead of a new one.
        StorePlayer({.SessionToken = NewSecret()});
    }
    co_await CompleteSignIn(RequestSession(_player.SessionToken, options.CreateAccount), _isKept, false);
}

Task<> ABackend::SignInWithPlatform(PlatformProof proof, SignInOptions options) {
    co_await CompleteSignIn(RequestSession(std::move(proof), _player.SessionToken, options.CreateAccount), options.IsKept, true);
}

void ABackend::SignOut(bool clearCredentials) {
    // The token is taken out before the request is made, so a second SignOut doesn't end the
    // session again.
    if (!_accessToken.empty()) ToResponse(RequestEnd(std::exchange(_accessToken, {})));  // if the backend can't be reached, the session expires later
    _playerInfo = {};
    if (clearCredentials) StorePlayer({});
    if (std::exchange(_isSignedIn, false)) SignedOut.Dispatch();
}

// The ID and name remain, but the link is dropped along with the token.
void ABackend::ClearSessionToken() { StorePlayer({.Id = _player.Id, .Name = _player.Name}); }

void ABackend::Expire() {
    // Emptying the token makes the event fire once per session, even if several requests fail
    // together. _isSignedIn stays true, so Call then reports an expired session and not a missing
    // player.
    if (!std::exchange(_accessToken, {}).empty()) SessionExpired.Dispatch();
}

Task<std::string> ABackend::Call(std::string function, Json arguments) {
    if (!_isSignedIn) throw RequestFailedError(BackendError::NoActiveSession, "No player is signed in");
    if (_accessToken.empty()) throw RequestFailedError(BackendError::InvalidAccessToken, "The session has expired");
    // Copied before waiting, because the player can sign out or in again until the answer arrives.
    // If a request with token A fails after a new sign-in has brought token B, the two differ and
    // the new session isn't expired.
    std::string token = _accessToken, player = _player.Id, answer;
    try {
        answer = co_await RequestCall(std::move(function), std::move(arguments));
    } catch (const RequestFailedError& error) {
        // The error may belong to a request of the previous session. Then the current one is still valid.
        if (error.ErrorCode == BackendError::InvalidAccessToken && token == _accessToken) Expire();
        throw;
    }
    // Compares the player and not the token, so an answer is still returned if the same player has
    // signed in again meanwhile.
    if (_player.Id != player) throw RequestFailedError(BackendError::NoActiveSession, "The answer belongs to a player who has signed out");
    co_return answer;
}

Task<> ABackend::LinkWithPlatform(PlatformProof proof, LinkOptions options) {
    Json arguments = {{"provider", proof.Provider}, {"userId", proof.UserId}, {"secret", proof.Secret}};
    arguments.update({{"force", options.ForceLink}, {"password", options.Password}});
    co_await Call("link", std::move(arguments));
}

Task<> ABackend::UnlinkPlatform(std::string provider, std::string password) {
    co_await Call("unlink", {{"provider", provider}, {"password", password}});
}

Task<PlayerInfo> ABackend::GetPlayerInfo() {
    std::string text = co_await Call("player", Json::object());
    _playerInfo = ParseAnswer([&] {
        Json answer = Json::parse(text);
        PlayerInfo info{.Id = answer.at("id"), .CreatedAt = DateTime::Parse(answer.at("createdAt").get<std::string>())};
        for (const auto& [provider, userId] : answer.at("identities").items()) info.Identities.push_back({provider, userId});
        return info;
    });
    StoredPlayer player = _player;
    // The server's list decides, and overrules a link that was assumed or carried over earlier.
    player.IsLinked = !_playerInfo.Identities.empty();
    StorePlayer(std::move(player));
    co_return _playerInfo;
}

Task<std::string> ABackend::UpdatePlayerName(std::string name) {
    std::string answer = co_await Call("rename", {{"name", name}});
    StoredPlayer player = _player;
    // Takes the name from the answer and not from the argument, so the stored name is the one the
    // server reports.
    player.Name = ParseAnswer([&] { return Json::parse(answer).get<std::string>(); });
    StorePlayer(player);
    PlayerNameChanged.Dispatch(player.Name);
    co_return player.Name;
}

Task<std::vector<BackendNotification>> ABackend::GetNotifications() {
    std::string answer = co_await Call("notifications", Json::object());
    co_return ParseAnswer([&] { return Engine::JsonSerializer().Read<BackendNotifications>(answer); });
}

Task<> ABackend::DeleteAccount(std::string password) { co_await Call("deletePlayer", {{"password", password}}); }

// Items

static const char* NameOf(PlayerArea area) { return area == PlayerArea::Public ? "public" : "private"; }

// With a = {"revision":4,"x":1} and b = "hi", b is sent first with the text hi. Then a follows
// with revision 4 beside its text, which still contains the whole object.
static Json WriteItems(const CloudSave::CloudSaveData& data) {
    Json items = Json::array();
    // Items with a revision are sent last, so that a backup copy of a stored item is saved before the item is replaced.
    for (bool hasRevision : {false, true}) {
        for (const auto& [key, value] : data) {
            if ((value.is_object() && value.contains("revision")) != hasRevision) continue;
            Json item = Json::object({{"key", key}});
            for (const char* member : {"revision", "base", "history"}) {
                if (hasRevision && value.contains(member)) item[member] = value.at(member);
            }
            // A string is sent as it is, because dump would add quotes and escapes to it.
            item["text"] = value.is_string() ? value.get<std::string>() : value.dump();
            items.push_back(std::move(item));
        }
    }
    return items;
}

Task<> ABackend::SaveItems(PlayerArea area, CloudSave::CloudSaveData data) {
    std::string player = PlayerId();
    Json items = co_await Utils::InBackground<Json>([data = std::move(data)] { return WriteItems(data); });
    // The items are written in the background, and another player may sign in during that time.
    // Call notes the player only when it starts, so without this check the items would be saved
    // for the new one.
    if (PlayerId() != player) throw RequestFailedError(BackendError::NoActiveSession, "Another player has signed in");
    co_await Call("save", {{"area", NameOf(area)}, {"items", std::move(items)}});
}

static CloudSaveItems ReadItems(const std::string& answer) {
    CloudSaveItems items;
    const Json list = Json::parse(answer);
    // The list needs a name because get_ref returns a reference into it. It throws if the answer
    // isn't an array, and ParseAnswer handles that in the callers. If a key occurs twice, the last
    // item wins.
    for (const Json& item : list.get_ref<const Json::array_t&>()) {
        std::string key = item.at("key");
        items[key] = {key, item.at("text"), DateTime::Parse(item.at("modified").get<std::string>())};
    }
    return items;
}

Task<CloudSaveItems> ABackend::LoadItems(PlayerArea area, std::string playerId, std::optional<CloudSaveKeys> keys) {
    Json arguments = {{"area", NameOf(area)}};
    if (!playerId.empty()) arguments["player"] = playerId;
    // Without keys the argument is left out, whereas an empty set is still sent as such.
    if (keys) arguments["keys"] = *keys;
    std::string answer = co_await Call("items", std::move(arguments));
    co_return ParseAnswer([&] { return ReadItems(answer); });
}

Task<CloudSaveItems> ABackend::LoadItemsOf(PlatformProof proof, CloudSaveKeys keys) {
    Json arguments = {{"provider", proof.Provider}, {"userId", proof.UserId}, {"secret", proof.Secret}, {"keys", std::move(keys)}};
    // The proof selects whose items are read, but Call still requires a player to be signed in.
    std::string answer = co_await Call("itemsOf", std::move(arguments));
    co_return ParseAnswer([&] { return ReadItems(answer); });
}

Task<> ABackend::DeleteItem(std::string key) { co_await Call("deleteItem", {{"key", key}}); }

void ABackend::StoredPlayer::Describe(Engine::TypeBuilder<StoredPlayer>& type) {
    type.Saved<&StoredPlayer::Id, &StoredPlayer::Name, &StoredPlayer::SessionToken, &StoredPlayer::IsLinked>();
}
void BackendNotification::Describe(Engine::TypeBuilder<BackendNotification>& type) {
    using Self = BackendNotification;
    type.Saved<&Self::Id, &Self::CaseId, &Self::Message, &Self::PlayerId, &Self::ProjectId, &Self::Type, &Self::CreatedAt>();
}

}  // namespace Orvo::EngineGameServices
