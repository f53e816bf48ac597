#pragma once

#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "engine/objects/DataSheet.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::EngineGameServices {

// Defines how many days a cycle of each leaderboard lasts. After a cycle the board starts again without scores. Cycles are counted from a Monday, so
// that cycles of whole weeks begin on Mondays. 0: the cycle never ends. The server (backend/) reads the same file.
class BoardCycles : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<BoardCycles>& type);
    std::map<std::string, int> Days;
    std::map<std::string, double> MostADay;  // highest possible score per day; higher scores are rejected
    std::map<std::string, int> RankedAfter;  // number of days for which others don't see a new player's score
};

// The codes that players can redeem, with their rewards, dates and limits. The server (backend/) reads the same file.
class PromoCodeConfig : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<PromoCodeConfig>& type);
    Engine::Json PromoCodes = Engine::Json::array();
};

struct BoardCycle {
    static BoardCycle At(int days, const DateTime& now);
    std::string Id;  // the first day of the cycle, or "all" if it never ends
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

struct GoneDevice {
    static void Describe(Engine::TypeBuilder<GoneDevice>& type);
    int Why = 0;  // the error code that the backend returns if this device tries to sign in
    DataStructures::UDateTime Since;
};

struct FormerPassword {
    static void Describe(Engine::TypeBuilder<FormerPassword>& type);
    bool IsRecent(const DateTime& now) const { return now - Since < std::chrono::days(14); }  // the change can still be undone

    std::string Salt, Hash;
    DataStructures::UDateTime Since;  // time at which the password was replaced
};

struct DevicePlayer {
    static void Describe(Engine::TypeBuilder<DevicePlayer>& type);
    bool HasPassword(std::string_view password) const;
    bool HadPassword(std::string_view password, const DateTime& now) const;  // returns whether this password was replaced in the last 14 days
    std::map<std::string, DeviceItem>& Items(PlayerArea area) { return area == PlayerArea::Public ? PublicItems : PrivateItems; }

    std::string Name;
    std::vector<std::string> SessionTokens;  // hashes of the session tokens; each of the player's devices has one
    // Hash of the session token of the device on which the account was created; empty if that isn't known.
    std::string FirstDevice;
    std::map<std::string, std::string> Sessions;  // hashes of the current access tokens, by the hash of the device's session token
    DataStructures::UDateTime CreatedAt;
    std::map<std::string, std::string> Identities;  // the player's IDs on linked platforms, by provider
    std::string PasswordSalt, PasswordHash;         // set if the account has a name
    std::vector<FormerPassword> FormerPasswords;
    std::map<std::string, DeviceItem> PrivateItems, PublicItems;
    std::vector<BackendNotification> Notifications;
    std::set<std::string> Codes;                // codes that were redeemed
    std::map<std::string, std::string> Claims;  // ID of the request that redeemed each code, by code
    std::vector<DeviceGrant> Grants;            // oldest first
};

struct DeviceScore {
    static void Describe(Engine::TypeBuilder<DeviceScore>& type);
    std::string PlayerName;
    double Score = 0;
    std::string Metadata;
    DataStructures::UDateTime Updated;
};

// Locks the data file for all other games on this machine while an instance of this class exists.
class WorldFileLock {
public:
    explicit WorldFileLock(const std::filesystem::path& file);
    ~WorldFileLock();
    WorldFileLock(const WorldFileLock&) = delete;

private:
    int _lock;
};

// The data of the local backend (DeviceBackend). One file contains all players on this machine. Changes are lost unless Write is called.
class DeviceWorld {
public:
    using Scores = std::map<std::string, DeviceScore>;  // scores by the ID of the player

    static void Describe(Engine::TypeBuilder<DeviceWorld>& type);
    static std::filesystem::path DefaultFile();
    static DeviceWorld Read(const std::filesystem::path& file);
    // Writes the file if anything has changed.
    void Write(const std::filesystem::path& file);
    // Returns the text to write, so that another thread can write it. Returns null if nothing has changed.
    std::optional<std::string> TextToWrite() const;

    DevicePlayer& Player(const std::string& id);
    std::string AddPlayer();
    // Returns the ID of the player to whom this session token belongs, or an empty string if there is none.
    std::string FindBySessionToken(std::string_view token) const;
    // Signs out all devices of the player except one.
    void SignOutOtherDevices(DevicePlayer& player, const std::string& deviceToKeep, int errorCode, const DateTime& now);
    // Returns the player whose changed name or password this device may undo, or an empty string.
    std::string FindPlayerWhoCanUndo(std::string_view token, const DateTime& now) const;
    // Returns the player with this identity, or an empty string. FindByProof throws if the password is wrong.
    std::string FindOwner(const PlatformProof& proof) const;
    std::string FindByProof(const PlatformProof& proof) const;
    static void AddProof(DevicePlayer& player, const PlatformProof& proof);

    static std::string Hash(std::string_view secret, std::string_view salt = "", int rounds = 1);

    std::string History = "first";  // an ID; a changed one means that a backup was restored, which only tests simulate
    std::map<std::string, DevicePlayer> Players;
    std::map<std::string, GoneDevice> GoneDevices;                // devices that were signed out, by the hash of their session token
    std::map<std::string, std::map<std::string, Scores>> Boards;  // scores by leaderboard and cycle
    std::map<std::string, Engine::Json> Config;                   // settings for all players; edited by hand

private:
    std::string _written;
};

}  // namespace Orvo::EngineGameServices
