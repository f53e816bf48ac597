#pragma once

#include "engine/content/RecoverableFile.h"
#include "engine/objects/Component.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IService.h"
#include "framework/core/time/UDateTime.h"
#include "services/cloud/EGSResponse.h"
#include "services/cloud/ICloudSaveProvider.h"

namespace Orvo::EngineGameServices {

struct SignInOptions {
    bool CreateAccount = true;
    // If false, the device doesn't store the player until KeepPlayer is called. If the game ends before that, the previous player is still stored.
    // SignInAnonymously ignores this, because it continues as the current player.
    bool IsKept = true;
};
struct LinkOptions {
    bool ForceLink = false;  // removes the identity from another player's account
    std::string Password;    // the current password, if the account has a name
};

// Proves that the player owns an account of a platform.
struct PlatformProof {
    // Value of Provider for accounts with a name and a password, which need no external platform.
    static constexpr const char* NameAndPassword = "name";

    std::string Provider;
    std::string UserId;
    std::string Secret;
    // The previous password, if this sign-in undoes a change by somebody else. This is possible for 14 days, on the device on which the
    // account was created. UserId and Secret become the account's new name and password. Fails with AccountAlreadyLinked if another account has
    // that name.
    std::string Previous;
};

struct PlayerIdentity {
    std::string TypeId;  // ID of the platform, such as "name" for a name and a password
    std::string UserId;
};

struct PlayerInfo {
    // Returns the player's ID on this platform, or null if the account isn't linked to it.
    std::optional<std::string> FindIdentity(std::string_view typeId) const;

    std::string Id;
    std::optional<DateTime> CreatedAt;
    std::vector<PlayerIdentity> Identities;
};

// Defines who can read an item: only the player, or everybody.
enum class PlayerArea { Private = 0, Public = 1 };

// The game's backend: accounts, the players' data, and functions on the server. All requests throw a RequestFailedError if they fail.
// Stores the current player on this device by a session token, which only the device and the backend know. The token is stored before it is
// sent, so that the player can be found again if the response gets lost. Throws Engine::CantBeWritten if it can't be stored.
class ABackend : public Engine::Component, public virtual Core::IService {
public:
    static constexpr std::string_view DefaultProfile = "default";
    static std::filesystem::path SessionFile(std::string_view profile = DefaultProfile);

    // Loads the player that is stored on this device. Throws if the disk can't read the file, so that no new player replaces the old one. If the file is
    // damaged, uses the previous one. If that is damaged, too, the player is unknown, and counts as linked: an account may exist, so the game must ask.
    void ReadPlayer();
    // Stores the player of a sign-in without IsKept. Does nothing after other sign-ins.
    void KeepPlayer();
    bool IsKept() const { return _isKept; }
    virtual Engine::Task<> Initialize(std::string environment) = 0;
    bool IsInitialized() const { return _isInitialized; }
    // Returns whether the backend has received a request that it hasn't answered yet.
    virtual bool IsAnswering() const = 0;
    // Returns the server's time: that of its last answer, and what has passed since then, also while the device was asleep. Before the first answer, uses
    // the device's clock, and by how much it was wrong at the last answer.
    virtual DateTime ServerTime() const;
    virtual bool IsServerTimeKnown() const { return _bootTime.has_value(); }  // false before the first answer
    // Returns the server's time, or that of the device if there is no backend.
    static DateTime Now();
    // Returns false if Now may still be wrong, because the server hasn't answered yet. Then, saved dates in the future must not be corrected.
    static bool IsNowCertain();
    // Returns the local time that the device's clock shows at this time of the server, for timers. Returns null if serverTime is null.
    static std::optional<DateTime> ToDeviceClock(const std::optional<DateTime>& serverTime);
    // Returns whether the player's tokens may be sent to this URL.
    virtual bool OwnsAddress(std::string_view url) const { return false; }

    // These functions return the state at the last answer of the backend. They send no request.
    bool IsSignedIn() const { return _isSignedIn; }
    bool IsAuthorized() const { return _isSignedIn && !_accessToken.empty(); }  // false if the session has expired
    // Returns whether the session has expired but can still be renewed. False if the backend has refused to sign the player in again.
    bool IsRenewingSession() const { return !IsAuthorized() && SessionTokenExists() && !_isRefused; }
    const std::string& PlayerId() const { return _player.Id; }      // the last player's ID, or empty
    const std::string& PlayerName() const { return _player.Name; }  // empty if the player hasn't chosen a name
    const std::string& AccessToken() const { return _accessToken; }
    bool SessionTokenExists() const { return !_player.SessionToken.empty(); }
    bool IsLinked() const { return _player.IsLinked; }  // the state at the last answer, even if the backend has signed this device out since
    const std::optional<std::string>& LastNotificationDate() const { return _lastNotificationDate; }

    // Signs in with the stored session token. If there is none, or the backend doesn't know it, creates a new player if the options allow
    // it.
    Engine::Task<> SignInAnonymously(SignInOptions options);
    Engine::Task<> SignInWithPlatform(PlatformProof proof, SignInOptions options);
    // Links the account to a platform. With the provider NameAndPassword, sets or changes the account's name and password instead. LinkWithPlatform
    // and UnlinkPlatform sign out all other devices of the player. If the account has a name, both need its current password.
    Engine::Task<> LinkWithPlatform(PlatformProof proof, LinkOptions options);
    Engine::Task<> UnlinkPlatform(std::string provider, std::string password = "");
    // Ends the session. The player can sign in again, unless clearCredentials is true.
    void SignOut(bool clearCredentials = false);
    void ClearSessionToken();
    // Switches to another player on the same device. The name may contain letters, digits, - and _. Throws if a player is signed in.
    void SwitchProfile(const std::string& profileName);

    Engine::Task<PlayerInfo> GetPlayerInfo();
    const PlayerInfo& LastPlayerInfo() const { return _playerInfo; }
    // Changes the player's public name. Returns the name that the backend has stored, which may end in a suffix that begins with "#".
    Engine::Task<std::string> UpdatePlayerName(std::string name);
    Engine::Task<std::vector<BackendNotification>> GetNotifications();
    // Deletes the account and all of its data. Needs the current password if the account has a name.
    Engine::Task<> DeleteAccount(std::string password = "");

    // Saves items. An item with a member "base" only replaces that revision, and otherwise fails with a conflict. It also fails if a backup
    // was restored since the device read the item's "history". If several devices save at the same moment, only one succeeds.
    Engine::Task<> SaveItems(PlayerArea area, CloudSave::CloudSaveData data);
    // Loads items. By default loads those of the signed-in player, and all keys.
    Engine::Task<CloudSave::CloudSaveItems> LoadItems(PlayerArea area, std::string playerId = "", std::optional<CloudSave::CloudSaveKeys> keys = {});
    // Loads private items of the account to which the proof leads, without signing in to it.
    Engine::Task<CloudSave::CloudSaveItems> LoadItemsOf(PlatformProof proof, CloudSave::CloudSaveKeys keys);
    Engine::Task<> DeleteItem(std::string key);

    // Calls a function, and returns its result as JSON text.
    Engine::Task<std::string> Call(std::string function, Engine::Json arguments);
    // Returns the settings for all players, as JSON texts by name. Works without a signed-in player.
    virtual Engine::Task<std::map<std::string, std::string>> GetConfig() = 0;

    Utils::SafeSignal<> SignedIn;
    Utils::SafeSignal<> SignedOut;
    Utils::SafeSignal<const RequestFailedError&> SignInFailed;
    Utils::SafeSignal<> SessionExpired;
    Utils::SafeSignal<const std::string&> PlayerNameChanged;
    // Sent after the first answer, and if a later one corrects the server's time by more than a minute.
    Utils::SafeSignal<> ServerTimeCorrected;

protected:
    void OnCreate() override;

    struct Session {
        std::string PlayerId;
        std::string PlayerName;
        std::string AccessToken;   // expires after some time
        std::string SessionToken;  // doesn't expire; empty if it is the one that was sent
        std::optional<std::string> LastNotificationDate;
    };
    // Each type of backend sends these requests in its own way. All other requests call a function of the backend through RequestCall.
    virtual Engine::Task<Session> RequestSession(std::string sessionToken, bool createAccount) = 0;
    virtual Engine::Task<Session> RequestSession(PlatformProof proof, std::string sessionToken, bool createAccount) = 0;
    virtual Engine::Task<> RequestEnd(std::string accessToken) = 0;
    virtual Engine::Task<std::string> RequestCall(std::string function, Engine::Json arguments) = 0;

    // Runs `read` on an answer. An answer that can't be parsed counts as no answer.
    template <class Read>
    static auto ParseAnswer(Read read) {
        try {
            return read();
        } catch (const std::exception& error) {
            throw RequestFailedError(BackendError::Unavailable, std::string("The answer can't be read: ") + error.what());
        }
    }
    void SetInitialized() { _isInitialized = true; }
    void SetServerTime(const DateTime& now);
    // Returns a random token that can't be guessed.
    static std::string NewSecret();

private:
    struct StoredPlayer {
        static void Describe(Engine::TypeBuilder<StoredPlayer>& type);
        std::string Id;
        std::string Name;
        std::string SessionToken;
        bool IsLinked = false;
    };

    // isLinked is true if the player has signed in with a platform. Otherwise, a known player stays linked.
    Engine::Task<> CompleteSignIn(Engine::Task<Session> request, bool isKept, bool isLinked);
    void Expire();
    void StorePlayer(StoredPlayer player);
    void Write(const StoredPlayer& player);

    bool _isInitialized = false;
    std::optional<DateTime> _bootTime;  // the server's time at which the device was started; null before the first answer
    bool _isSignedIn = false;
    bool _isRefused = false;  // set if the last attempt to sign in has failed for a reason that another attempt doesn't solve
    std::string _profile{DefaultProfile};
    StoredPlayer _player;
    bool _isKept = true;                             // if false, _player isn't written to the file yet
    std::unique_ptr<Engine::RecoverableFile> _file;  // stores the player
    std::string _written;                            // the current content of the file; empty if it is damaged
    std::string _accessToken;
    std::optional<std::string> _lastNotificationDate;
    PlayerInfo _playerInfo;
};

}  // namespace Orvo::EngineGameServices
