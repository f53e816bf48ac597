/*
 * Keeps the data of all players, their sign-ins and the leaderboards in one JSON file, and answers
 * who owns a token, a name or another identity. Read remembers the text it loaded, and Write
 * compares with it, so an unchanged world isn't written again. Tokens and passwords are stored
 * only as hashes. A process that holds a WorldFileLock from Read to Write can't overwrite the
 * changes of another that does the same. The Describe methods at the end determine what gets into
 * the file.
 */
#include "services/cloud/backend/DeviceWorld.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <sys/file.h>
#include <unistd.h>

#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringHelper.h"
#include "framework/saving/Crypt.h"
#include "services/account/IPlayerAccount.h"

namespace Orvo::EngineGameServices {

using std::chrono::days;

// Finds the cycle that contains the given time. Cycles follow each other without gaps, counted in
// UTC days from a Monday, so cycles of 7 days start on Mondays. A length of 0 or less means one
// endless cycle.
BoardCycle BoardCycle::At(int length, const DateTime& now) {
    constexpr std::chrono::sys_days firstMonday = std::chrono::January / 6 / 2025;
    if (length <= 0) return {"all", DateTime(firstMonday, {}, DateTimeKind::Utc), std::nullopt};
    int passed = static_cast<int>((std::chrono::sys_days(now.ToUtc().Date()) - firstMonday).count());
    // The remainder of a negative number is negative in C++, so the length is added for days
    // before the first Monday. With a length of 7, day 10 gives 10 - 3 = 7, which is 2025-01-13,
    // and day -3 gives -3 - 4 = -7, which is 2024-12-30.
    std::chrono::sys_days start = firstMonday + days(passed - ((passed % length) + length) % length);
    std::chrono::year_month_day date = start;
    // The zeros are needed because FindScores compares IDs as text. The end is also the start of
    // the next cycle and doesn't belong to this one.
    return {fmt::format("{:04}-{:02}-{:02}", static_cast<int>(date.year()), static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day())),
            DateTime(date, {}, DateTimeKind::Utc), DateTime(start + days(length), {}, DateTimeKind::Utc)};
}

std::filesystem::path DeviceWorld::DefaultFile() { return Engine::Paths::PersistentData() / "cloud.json"; }

WorldFileLock::WorldFileLock(const std::filesystem::path& file) {
    // Locks a file next to the data, because Read may rename the data file, and a lock would move
    // away with it. With O_CLOEXEC a started program doesn't inherit the file and keep the lock.
    _lock = ::open((std::filesystem::path(file) += ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // Waits until no other process or object holds the lock.
    if (_lock >= 0) ::flock(_lock, LOCK_EX);  // without a folder there is no data yet, so no lock is needed
}
WorldFileLock::~WorldFileLock() {
    // Closing releases the lock. The lock file itself stays, because others may already be waiting
    // for it.
    if (_lock >= 0) ::close(_lock);
}

DeviceWorld DeviceWorld::Read(const std::filesystem::path& file) {
    std::optional<std::string> text = Engine::ReadFile(file);
    // No file means that nobody has played yet, so the world starts empty.
    if (!text) return {};
    try {
        auto world = Engine::JsonSerializer().Read<DeviceWorld>(*text);
        // TextToWrite compares with this text later.
        world._written = std::move(*text);
        return world;
    } catch (const std::exception& error) {
        // With a damaged file no player could sign in. So it is renamed, and the players continue as new ones with the saves on their
        // devices.
        Debug::LogError(fmt::format("[Backend] {} can't be read and was renamed to .bkp: {}", file.string(), error.what()));
        // This replaces an older .bkp. If renaming fails, the exception goes to the caller, and no
        // empty world is returned that could overwrite the file.
        std::filesystem::rename(file, std::filesystem::path(file) += ".bkp");
        return {};
    }
}

void DeviceWorld::Write(const std::filesystem::path& file) {
    std::optional<std::string> text = TextToWrite();
    if (!text) return;
    Engine::WriteFile(file, *text);
    // Set only after writing, so if WriteFile throws, the next Write tries again.
    _written = std::move(*text);
}

std::optional<std::string> DeviceWorld::TextToWrite() const {
    std::string text = Engine::JsonSerializer().Write(*this);
    return text == _written ? std::nullopt : std::optional(std::move(text));
}

// Throws for unknown IDs, where Players[id] would create a player. That way a request for a
// deleted account can't bring it back.
DevicePlayer& DeviceWorld::Player(const std::string& id) {
    auto found = Players.find(id);
    if (found == Players.end()) throw RequestFailedError(BackendError::NotFound, "There is no such player");
    return found->second;
}

std::string DeviceWorld::AddPlayer() {
    std::string id = Utils::StringHelper::GetGloballyUniqueID(12);
    Players[id].CreatedAt = DateTime::UtcNow();
    return id;
}

// Derives 32 bytes with PBKDF2 and returns them as Base64, so that they fit into JSON. Stored
// hashes can only be compared with the same salt and number of rounds.
std::string DeviceWorld::Hash(std::string_view secret, std::string_view salt, int rounds) {
    unsigned char hash[32];
    PKCS5_PBKDF2_HMAC(secret.data(), static_cast<int>(secret.size()), reinterpret_cast<const unsigned char*>(salt.data()),
                      static_cast<int>(salt.size()), rounds, EVP_sha256(), sizeof(hash), hash);
    return Saving::ToBase64({reinterpret_cast<const char*>(hash), sizeof(hash)});
}

std::string DeviceWorld::FindBySessionToken(std::string_view token) const {
    // Tokens are hashed without a salt of the player, so one hash can be compared with those of
    // all players.
    std::string hash = Hash(token);
    auto found = std::ranges::find_if(Players, [&](const auto& player) { return std::ranges::count(player.second.SessionTokens, hash) > 0; });
    return found == Players.end() ? "" : found->first;
}

void DeviceWorld::SignOutOtherDevices(DevicePlayer& player, const std::string& deviceToKeep, int errorCode, const DateTime& now) {
    constexpr days maxAge(180);
    // Entries are removed after 180 days, so the list doesn't grow forever.
    std::erase_if(GoneDevices, [&](const auto& device) { return now - device.second.Since > maxAge; });
    std::erase_if(player.SessionTokens, [&](const std::string& device) {
        if (device == deviceToKeep) return false;
        // Remembers why the device was signed out. FindPlayerWhoCanUndo accepts SignedOut but not
        // a deleted account.
        GoneDevices[device] = {errorCode, now};
        player.Sessions.erase(device);
        return true;
    });
}

// The number isn't stored with the passwords, so changing it would make all existing ones wrong.
static constexpr int PasswordRounds = 20'000;

// Finds the player whose account this device can take back after another device has changed the
// name or password. It has to be the account's first device, it must have been signed out by such
// a change, and a former password must still be recent. Otherwise the result is empty.
std::string DeviceWorld::FindPlayerWhoCanUndo(std::string_view token, const DateTime& now) const {
    std::string device = Hash(token);
    auto signedOut = GoneDevices.find(device);
    auto found = std::ranges::find_if(Players, [&](const auto& player) { return player.second.FirstDevice == device; });
    if (signedOut == GoneDevices.end() || signedOut->second.Why != BackendError::SignedOut || found == Players.end()) return "";
    bool isInTime = std::ranges::any_of(found->second.FormerPasswords, [&](const FormerPassword& former) { return former.IsRecent(now); });
    return isInTime ? found->first : "";
}

bool DevicePlayer::HasPassword(std::string_view password) const { return DeviceWorld::Hash(password, PasswordSalt, PasswordRounds) == PasswordHash; }
bool DevicePlayer::HadPassword(std::string_view password, const DateTime& now) const {
    return std::ranges::any_of(FormerPasswords, [&](const FormerPassword& former) {
        // The time is checked first, because each hash takes many rounds and has to be calculated
        // again for every salt.
        return former.IsRecent(now) && DeviceWorld::Hash(password, former.Salt, PasswordRounds) == former.Hash;
    });
}

// Says only who has the identity and doesn't look at the secret. Names are normalized on both
// sides, so different spellings of a name lead to the same player.
std::string DeviceWorld::FindOwner(const PlatformProof& proof) const {
    bool isName = proof.Provider == PlatformProof::NameAndPassword;
    auto normalized = [&](const std::string& name) { return isName ? Accounts::NormalizedName(name) : name; };
    for (const auto& [id, player] : Players) {
        auto identity = player.Identities.find(proof.Provider);
        if (identity != player.Identities.end() && normalized(identity->second) == normalized(proof.UserId)) return id;
    }
    return "";
}

std::string DeviceWorld::FindByProof(const PlatformProof& proof) const {
    std::string owner = FindOwner(proof);
    // The order matters: without an owner there is nobody to look up, and Players.at would throw.
    // An empty result means that the identity is free.
    bool isProven = owner.empty() || proof.Provider != PlatformProof::NameAndPassword || Players.at(owner).HasPassword(proof.Secret);
    if (!isProven) throw RequestFailedError(BackendError::InvalidParameters, "The name is taken, or the password is wrong");
    return owner;
}

// Replaces the identity and password without keeping the old ones. To keep the old password among
// the former ones, RemoveIdentity has to be called before.
void DeviceWorld::AddProof(DevicePlayer& player, const PlatformProof& proof) {
    player.Identities[proof.Provider] = proof.UserId;
    if (proof.Provider != PlatformProof::NameAndPassword) return;
    // Each new password gets a new salt, so equal passwords have different hashes.
    player.PasswordSalt = Utils::StringHelper::GetGloballyUniqueID(20);
    player.PasswordHash = Hash(proof.Secret, player.PasswordSalt, PasswordRounds);
}

void DeviceItem::Describe(Engine::TypeBuilder<DeviceItem>& type) { type.Saved<&DeviceItem::Text, &DeviceItem::Revision, &DeviceItem::Modified>(); }
void DeviceGrant::Describe(Engine::TypeBuilder<DeviceGrant>& type) {
    type.Saved<&DeviceGrant::Id, &DeviceGrant::Text, &DeviceGrant::Revision, &DeviceGrant::Time>();
}
void GoneDevice::Describe(Engine::TypeBuilder<GoneDevice>& type) { type.Saved<&GoneDevice::Why, &GoneDevice::Since>(); }
void FormerPassword::Describe(Engine::TypeBuilder<FormerPassword>& type) {
    type.Saved<&FormerPassword::Salt, &FormerPassword::Hash, &FormerPassword::Since>();
}
void DevicePlayer::Describe(Engine::TypeBuilder<DevicePlayer>& type) {
    using Self = DevicePlayer;
    type.Saved<&Self::Name, &Self::SessionTokens, &Self::Sessions, &Self::FirstDevice, &Self::CreatedAt, &Self::Identities, &Self::PasswordSalt,
               &Self::PasswordHash, &Self::FormerPasswords>();
    // These names are in existing files, so they have to stay even if the members are renamed.
    type.Saved("items", &Self::PrivateItems);
    type.Saved("public", &Self::PublicItems);
    type.Saved<&Self::Notifications, &Self::Codes, &Self::Claims>();
    type.Saved<&Self::Grants>().Replace();
}
void DeviceScore::Describe(Engine::TypeBuilder<DeviceScore>& type) {
    type.Saved("name", &DeviceScore::PlayerName);
    type.Saved<&DeviceScore::Score, &DeviceScore::Metadata, &DeviceScore::Updated>();
}
// The remembered text of the file isn't listed here. If it were, the written text would contain
// its predecessor and never be equal to it.
void DeviceWorld::Describe(Engine::TypeBuilder<DeviceWorld>& type) {
    type.Saved<&DeviceWorld::History, &DeviceWorld::Players, &DeviceWorld::GoneDevices, &DeviceWorld::Boards, &DeviceWorld::Config>();
}
// A board exists if it is in Days. Entries in MostADay and RankedAfter are optional.
void BoardCycles::Describe(Engine::TypeBuilder<BoardCycles>& type) {
    type.Fields<&BoardCycles::Days, &BoardCycles::MostADay, &BoardCycles::RankedAfter>();
}
// The codes stay plain JSON. FindError and ValidateCode need "code", "startDate", "expirationDate"
// and "actions" in them, while "claimLimit" is optional.
void PromoCodeConfig::Describe(Engine::TypeBuilder<PromoCodeConfig>& type) { type.Field<&PromoCodeConfig::PromoCodes>(); }

}  // namespace Orvo::EngineGameServices
