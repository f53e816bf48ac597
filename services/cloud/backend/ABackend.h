#pragma once

#include <filesystem>

#include "engine/objects/Component.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IService.h"
#include "framework/core/time/UDateTime.h"
#include "services/cloud/EGSResponse.h"
#include "services/cloud/ICloudSaveProvider.h"

namespace Orvo::EngineGameServices {

struct SignInOptions {
    bool CreateAccount = true;
};
struct LinkOptions {
    bool ForceLink = false;  // takes the identity away from the player who has it
    std::string Password;    // the current one, if the account has a name
};

// What proves that a player is somebody whom a platform knows.
struct PlatformProof {
    // Who has a name and a password; this one needs no platform.
    static constexpr const char* NameAndPassword = "name";

    std::string Provider;
    std::string UserId;
    std::string Secret;
    // The password before somebody changed it, which this sign-in undoes: possible for 14 days, on the device on which the account was created. UserId and
    // Secret are what the account has from then on.
    std::string Previous;
};

struct PlayerIdentity {
    std::string TypeId;  // the provider
    std::string UserId;
};

struct PlayerInfo {
    // None when he isn't known there.
    std::optional<std::string> FindIdentity(std::string_view typeId) const;

    std::string Id;
    std::optional<DateTime> CreatedAt;
    std::vector<PlayerIdentity> Identities;
};

// Which of a player's things everybody may read.
enum class PlayerArea { Private = 0, Public = 1 };

// The servers behind the game: accounts, what players keep there, and functions that run there. All requests throw a RequestFailedError.
// Remembers on this device who plays, by a session token that only the backend and this device know. It is written down before it is sent,
// so that an answer that gets lost never leaves a player whom nobody finds again. Where that can't be, on a full device, it throws Engine::CantBeWritten.
class ABackend : public Engine::Component, public virtual Core::IService {
public:
    static constexpr std::string_view DefaultProfile = "default";
    static std::filesystem::path SessionFile(std::string_view profile = DefaultProfile);

    // Who plays here, as this device remembers. Throws where its file can't be read: nobody else may begin in his place then.
    void ReadPlayer();
    virtual Engine::Task<> Initialize(std::string environment) = 0;
    bool IsInitialized() const { return _isInitialized; }
    // Returns whether a request has reached the backend, which has not answered yet.
    virtual bool IsAnswering() const = 0;
    // The device's clock, corrected by how far it was off at the last answer.
    DateTime ServerTime() const { return DateTime::UtcNow() + _clockError; }
    // Whether the player's tokens may go there.
    virtual bool OwnsAddress(std::string_view url) const { return false; }

    // Known without asking.
    bool IsSignedIn() const { return _isSignedIn; }
    bool IsAuthorized() const { return _isSignedIn && !_accessToken.empty(); }  // not while his session has expired
    bool IsRenewingSession() const { return !IsAuthorized() && SessionTokenExists(); }
    const std::string& PlayerId() const { return _player.Id; }                 // that of the last one, or empty
    const std::string& PlayerName() const { return _player.Name; }             // empty until he has one
    const std::string& AccessToken() const { return _accessToken; }
    bool SessionTokenExists() const { return !_player.SessionToken.empty(); }
    bool IsLinked() const { return _player.IsLinked; }  // at the last answer, also if the backend has forgotten this device since
    const std::optional<std::string>& LastNotificationDate() const { return _lastNotificationDate; }

    // Without a session token, or with one that the backend doesn't know, this makes a new player where that is allowed.
    Engine::Task<> SignInAnonymously(SignInOptions options);
    Engine::Task<> SignInWithPlatform(PlatformProof proof, SignInOptions options);
    // Also changes the password. This and UnlinkPlatform sign out all other devices of the player. If the account has a name, both need its current password.
    Engine::Task<> LinkWithPlatform(PlatformProof proof, LinkOptions options);
    Engine::Task<> UnlinkPlatform(std::string provider, std::string password = "");
    // Its session ends. He may sign in again, unless the credentials go.
    void SignOut(bool clearCredentials = false);
    void ClearSessionToken();
    // Another player of the same device, by a name of letters, digits, - and _. Throws while one is signed in.
    void SwitchProfile(const std::string& profileName);

    Engine::Task<PlayerInfo> GetPlayerInfo();
    const PlayerInfo& LastPlayerInfo() const { return _playerInfo; }
    // The new name, which may end in a suffix that begins with "#".
    Engine::Task<std::string> UpdatePlayerName(std::string name);
    Engine::Task<std::vector<BackendNotification>> GetNotifications();
    // With all that the player has there. Needs the current password as well.
    Engine::Task<> DeleteAccount(std::string password = "");

    // A value with a member "base" only replaces the one whose "revision" that is; otherwise there is a conflict. So there is if a backup was restored since
    // the device read its "history". Of several devices that send one at the same moment, one succeeds.
    Engine::Task<> SaveItems(PlayerArea area, CloudSave::CloudSaveData data);
    // Those of the player himself where no other is named, and all where no keys are.
    Engine::Task<CloudSave::CloudSaveItems> LoadItems(PlayerArea area, std::string playerId = "", std::optional<CloudSave::CloudSaveKeys> keys = {});
    Engine::Task<> DeleteItem(std::string key);

    // The JSON text of what the function gives.
    Engine::Task<std::string> Call(std::string function, Engine::Json arguments);
    // What the game's makers have set there for everybody, as JSON texts by name. Nobody needs to be signed in.
    virtual Engine::Task<std::map<std::string, std::string>> GetConfig() = 0;

    Utils::SafeSignal<> SignedIn;
    Utils::SafeSignal<> SignedOut;
    Utils::SafeSignal<const RequestFailedError&> SignInFailed;
    Utils::SafeSignal<> Expired;
    Utils::SafeSignal<const std::string&> PlayerNameChanged;

protected:
    void OnCreate() override;

    struct Session {
        std::string PlayerId;
        std::string PlayerName;
        std::string AccessToken;   // for a while
        std::string SessionToken;  // for good; none when it is the one that was sent
        bool IsShared = false;     // other devices may have the same, as all had once
        std::optional<std::string> LastNotificationDate;
    };
    // All that backends do in their own ways: they find a player by his session token or by a platform's proof, and run the functions that everything
    // else consists of.
    virtual Engine::Task<Session> RequestSession(std::string sessionToken, bool createAccount) = 0;
    virtual Engine::Task<Session> RequestSession(PlatformProof proof, std::string sessionToken, bool createAccount) = 0;
    virtual Engine::Task<> RequestEnd(std::string accessToken) = 0;
    virtual Engine::Task<std::string> RequestCall(std::string function, Engine::Json arguments) = 0;

    // What makes no sense, as that of a hotel's network, is no answer.
    template <class Read>
    static auto Understand(Read read) {
        try {
            return read();
        } catch (const std::exception& error) {
            throw RequestFailedError(BackendError::Unavailable, std::string("The answer can't be read: ") + error.what());
        }
    }
    void SetInitialized() { _isInitialized = true; }
    void SetServerTime(const DateTime& now) { _clockError = now - DateTime::UtcNow(); }
    // Long enough that nobody guesses it.
    static std::string NewSecret();

private:
    struct StoredPlayer {
        static void Describe(Engine::TypeBuilder<StoredPlayer>& type);
        std::string Id;
        std::string Name;
        std::string SessionToken;
        bool IsLinked = false;
    };

    Engine::Task<> Begin(Engine::Task<Session> request);
    Engine::Task<> TakeOwnSecret();
    void Expire();
    Engine::Task<> EndSession(std::string accessToken);
    void Keep(StoredPlayer player);
    void Write(const StoredPlayer& player);

    bool _isInitialized = false;
    TimeSpan _clockError{};
    bool _isSignedIn = false;
    std::string _profile{DefaultProfile};
    StoredPlayer _player;
    std::string _written;  // in his file
    std::string _accessToken;
    std::optional<std::string> _lastNotificationDate;
    PlayerInfo _playerInfo;
};

}  // namespace Orvo::EngineGameServices
