#pragma once

#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "engine/objects/DataSheet.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::EngineGameServices {

// How many days each cycle of a leaderboard lasts, by the backend's clock. Weeks begin on Mondays, and longer cycles with the seasons;
// 0 never ends. The shared backend reads the same file.
class BoardCycles : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<BoardCycles>& type);
    std::map<std::string, int> Days;
    std::map<std::string, double> MostADay;  // the score that nobody can reach in one; more than that for each day is none
    std::map<std::string, int> RankedAfter;  // days for which others don't see a new player's score
};

// The codes that players may redeem, each as the game reads it: what it gives, in which time, and to how many. The shared backend reads the same file.
class PromoCodeConfig : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<PromoCodeConfig>& type);
    Engine::Json PromoCodes = Engine::Json::array();
};

struct BoardCycle {
    static BoardCycle At(int days, const DateTime& now);
    std::string Id;  // the day on which it began
    DateTime Start;
    std::optional<DateTime> End;
};

struct DeviceItem {
    static void Describe(Engine::TypeBuilder<DeviceItem>& type);
    std::string Text;
    std::string Revision;
    DataStructures::UDateTime Modified;
};

struct DeviceGrant {
    static void Describe(Engine::TypeBuilder<DeviceGrant>& type);
    std::string Id;
    std::string Text;
    std::int64_t Revision = 0;
    DataStructures::UDateTime Time;
};

struct DeviceSession {
    static void Describe(Engine::TypeBuilder<DeviceSession>& type);
    std::string AccessToken;  // as a hash
    DataStructures::UDateTime Begun;
};

struct GoneDevice {
    static void Describe(Engine::TypeBuilder<GoneDevice>& type);
    int Why = 0;  // the error that it hears
    DataStructures::UDateTime Since;
};

struct FormerPassword {
    static void Describe(Engine::TypeBuilder<FormerPassword>& type);
    bool IsRecent(const DateTime& now) const { return now - Since < std::chrono::days(14); }  // the change can still be undone

    std::string Salt, Hash;
    DataStructures::UDateTime Since;  // when it was changed
};

struct DevicePlayer {
    static void Describe(Engine::TypeBuilder<DevicePlayer>& type);
    bool HasPassword(std::string_view password) const;
    bool HadPassword(std::string_view password, const DateTime& now) const;  // lately
    std::map<std::string, DeviceItem>& Items(PlayerArea area) { return area == PlayerArea::Public ? PublicItems : PrivateItems; }

    std::string Name;
    std::vector<std::string> SessionTokens;         // of the player's devices, as hashes
    std::string FirstDevice;                        // on which the account was created; empty if that isn't certain, as for older ones
    std::map<std::string, DeviceSession> Sessions;  // by those
    DataStructures::UDateTime CreatedAt;
    std::map<std::string, std::string> Identities;  // by provider
    std::string PasswordSalt, PasswordHash;  // where he has a name for it among his identities
    std::vector<FormerPassword> FormerPasswords;
    std::map<std::string, DeviceItem> PrivateItems, PublicItems;
    std::vector<BackendNotification> Notifications;
    std::set<std::string> Codes;                // that he has redeemed
    std::map<std::string, std::string> Claims;  // with which request, by code
    std::vector<DeviceGrant> Grants;            // the oldest one first
};

struct DeviceScore {
    static void Describe(Engine::TypeBuilder<DeviceScore>& type);
    std::string PlayerName;
    double Score = 0;
    std::string Metadata;
    DataStructures::UDateTime Updated;
};

// While there is one, no other game on this machine reads or writes that world.
class WorldTurn {
public:
    explicit WorldTurn(const std::filesystem::path& file);
    ~WorldTurn();
    WorldTurn(const WorldTurn&) = delete;

private:
    int _lock;
};

// What the device's backend remembers: everybody who plays on this machine, in one file. A change that the file doesn't take hasn't happened.
class DeviceWorld {
public:
    using Scores = std::map<std::string, DeviceScore>;  // by player

    static void Describe(Engine::TypeBuilder<DeviceWorld>& type);
    static std::filesystem::path DefaultFile();
    static DeviceWorld Read(const std::filesystem::path& file);
    // Where anything has changed.
    void Write(const std::filesystem::path& file);
    // The same in two steps, of which the second may take place on another thread. None where nothing has changed.
    std::optional<std::string> TextToWrite() const;

    DevicePlayer& Player(const std::string& id);
    std::string AddPlayer();
    // Empty where there is none.
    std::string FindBySessionToken(std::string_view token) const;
    // Signs out all devices of the player but that one.
    void PutOut(DevicePlayer& player, const std::string& staying, int why, const DateTime& now);
    // The player whose changed name or password that device may undo; empty if there is none.
    std::string FindToUndo(std::string_view token, const DateTime& now) const;
    // Who has that identity, if anybody. FindByProof throws if the password is wrong.
    std::string FindOwner(const PlatformProof& proof) const;
    std::string FindByProof(const PlatformProof& proof) const;
    static void AddProof(DevicePlayer& player, const PlatformProof& proof);

    static std::string Hash(std::string_view secret, std::string_view salt = "", int rounds = 1);

    std::string History = "first";  // restoring an older file as the world sets another ID
    std::map<std::string, DevicePlayer> Players;
    std::map<std::string, GoneDevice> GoneDevices;                // by session token, as a hash
    std::map<std::string, std::map<std::string, Scores>> Boards;  // by board and cycle
    std::map<std::string, Engine::Json> Config;  // for everybody; written by hand

private:
    std::string _written;
};

}  // namespace Orvo::EngineGameServices
