/*
 * Plays the role of a server with a file on this machine. Sign-ins, calls of functions and the
 * configuration pass through Request, which waits, simulates errors, reads the file into a
 * DeviceWorld, runs a lambda on it and writes the result under one lock. Because the lambda works
 * on a copy in memory, an exception in it leaves the file as it was. A sign-in leaves the hash of
 * an access token in the file, and RequestCall compares its token with these hashes before it runs
 * a function. If the disk refuses the write, the token is remembered in _unwrittenAccess instead.
 */
#include "services/cloud/backend/DeviceBackend.h"

#include <nlohmann/json.hpp>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/Files.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/saving/SavingManager.h"
#include "services/cloud/backend/DeviceFunctions.h"

namespace Orvo::EngineGameServices {

using Engine::Json;
using Engine::Task;

// Called before the file is read, so a request that fails here has changed nothing, unlike one
// that fails in SimulateLostAnswer. With OnlyWrites, reads still succeed.
void DeviceBackend::ThrowSimulatedError(Access access, int request) const {
    if (Trouble.FailWith == 0 || !IsAffected(request) || (Trouble.OnlyWrites && access == Access::Reads)) return;
    throw RequestFailedError(Trouble.FailWith, Trouble.FailWith == BackendError::NoConnection ? "There is no connection" : "The backend refuses");
}

template <class Work, class Result>
Task<Result> DeviceBackend::Request(Access access, Work work) {
    // Counted before the first wait, so overlapping requests keep the numbers in which they began.
    // The second attempt of RequestSession counts as well: if FindOrCreatePlayer is request 2,
    // FindPlayer can be request 3.
    int request = ++_requests;
    if (_answerSeconds > 0) co_await Engine::UnscaledSeconds(_answerSeconds);
    ThrowSimulatedError(access, request);
    while (IsWriting()) co_await Engine::NextFrame();
    // Held from reading to writing. Otherwise another game that uses the file could write in
    // between, and its changes would be overwritten.
    auto lock = std::make_shared<WorldFileLock>(File());
    DeviceWorld world = DeviceWorld::Read(File());
    Result result = work(world);
    // With Access::Reads, changes to the world are dropped. FindPlayer relies on this, because
    // StartSession modifies the player.
    std::optional<std::string> text = access == Access::Writes ? world.TextToWrite() : std::nullopt;
    // The lock is moved, not copied, so that this coroutine doesn't keep the file locked while
    // SimulateLostAnswer waits.
    co_await Write(text.value_or(""), std::move(lock));
    co_await SimulateLostAnswer(request);
    co_return result;
}

Task<> DeviceBackend::Write(std::string text, std::shared_ptr<WorldFileLock> lock) {
    if (text.empty()) co_return;
    if (!Saving::SavingManager::WritesInBackground) co_return Engine::WriteFile(File(), text);
    // Shared with the other thread, so that it stays valid there even if this coroutine is
    // destroyed before the write ends.
    auto error = std::make_shared<std::exception_ptr>();
    auto write = [file = File(), text = std::move(text), lock = std::move(lock), error]() mutable {
        try {
            Engine::WriteFile(file, text);
        } catch (...) {
            *error = std::current_exception();
        }
        // Must come before the return: once IsDone is true, the next request goes on and takes the
        // lock itself.
        lock = nullptr;
        return true;
    };
    // The local copy keeps this write alive. As soon as it is done, another request may replace
    // _writing, before this coroutine has continued.
    auto writing = _writing = std::make_shared<Engine::Background<bool>>("The device's backend", std::move(write));
    Engine::WorkBeforeExit errand;
    while (*writing && !writing->IsDone()) co_await Engine::NextFrame();
    // Passes the other thread's error to the caller. RequestSession needs it to notice that the
    // disk can't be written.
    if (*error) std::rethrow_exception(*error);
}

DeviceBackend::~DeviceBackend() {
    if (_writing && *_writing) _writing->Take();
}

// Runs after the write, so the change is kept although the caller gets an error. A repeated
// request must therefore cope with work that is already done.
Task<> DeviceBackend::SimulateLostAnswer(int request) {
    if (!Trouble.LosesAnswers || !IsAffected(request)) co_return;
    co_await Engine::UnscaledSeconds(_timeoutSeconds);
    throw RequestFailedError(BackendError::NoConnection, "The backend doesn't answer");
}

Task<> DeviceBackend::Initialize(std::string) {
    // Without a readable file, or with a simulated error, this throws and the backend stays
    // uninitialized. The lambda returns a value because Request stores the result in a variable,
    // which can't be void.
    co_await Request(Access::Reads, [](DeviceWorld&) { return true; });
    SetInitialized();
}

// Accounts

// Adds a device. If there are too many, the newest one is replaced.
static void AddDevice(DevicePlayer& player, std::string_view sessionToken) {
    constexpr std::size_t maxSessions = 100;
    // The 101st device takes the place of the 100th, while the 99 before it stay signed in.
    if (player.SessionTokens.size() == maxSessions) player.SessionTokens.pop_back();
    player.SessionTokens.push_back(DeviceWorld::Hash(sessionToken));
}

ABackend::Session DeviceBackend::StartSession(DeviceWorld& world, const std::string& playerId, std::string_view sessionToken) const {
    DevicePlayer& player = world.Player(playerId);
    BackendNotifications bans;
    std::ranges::copy_if(player.Notifications, std::back_inserter(bans),
                         [](const auto& notification) { return notification.Type == BackendNotification::Ban; });
    // Thrown before a session is created, so a banned player gets no access token. The error
    // carries the bans.
    if (!bans.empty()) throw RequestFailedError(BackendError::Banned, "The player is banned", std::move(bans));
    Session session{.PlayerId = playerId, .PlayerName = player.Name, .AccessToken = NewSecret()};
    // The key is the device's session token, so a new sign-in replaces the device's previous
    // access token and leaves the sessions of other devices alone.
    player.Sessions[DeviceWorld::Hash(sessionToken)] = DeviceWorld::Hash(session.AccessToken);
    if (!player.Notifications.empty()) session.LastNotificationDate = player.Notifications.back().CreatedAt;
    return session;
}

Task<ABackend::Session> DeviceBackend::RequestSession(std::string sessionToken, bool createAccount) {
    std::exception_ptr error;
    try {
        co_return co_await FindOrCreatePlayer(sessionToken, createAccount);
    } catch (const Engine::CantBeWritten&) {
        error = std::current_exception();
    }
    // Stands after the handler because C++ doesn't allow co_await inside a catch block.
    Session session = co_await FindPlayer(std::move(sessionToken));
    // The player isn't in the file, and a new one couldn't be stored, so the original error is
    // reported.
    if (session.PlayerId.empty()) std::rethrow_exception(error);
    Engine::ReportGuarded("[Backend] Storing the session", error);
    _unwrittenAccess = session.AccessToken;
    co_return session;
}

// Returns a session with an empty PlayerId if the token is unknown, instead of throwing.
Task<ABackend::Session> DeviceBackend::FindPlayer(std::string sessionToken) {
    return Request(Access::Reads, [this, sessionToken](DeviceWorld& world) {
        std::string id = world.FindBySessionToken(sessionToken);
        return id.empty() ? Session() : StartSession(world, id, sessionToken);
    });
}

Task<ABackend::Session> DeviceBackend::FindOrCreatePlayer(std::string sessionToken, bool createAccount) {
    // Captures copies, because this function returns before the lambda has run. If an answer gets
    // lost, a repeated request with the same token finds the player that the first one created,
    // and adds no second one.
    return Request(Access::Writes, [this, sessionToken, createAccount](DeviceWorld& world) {
        std::string id = world.FindBySessionToken(sessionToken);
        if (id.empty() && !createAccount) {
            // The most helpful reason wins: a possible undo comes before the reason stored for a
            // signed-out device, and that before InvalidSessionToken.
            auto signedOut = world.GoneDevices.find(DeviceWorld::Hash(sessionToken));
            int errorCode = signedOut == world.GoneDevices.end() ? BackendError::InvalidSessionToken : signedOut->second.Why;
            if (!world.FindPlayerWhoCanUndo(sessionToken, ServerTime()).empty()) errorCode = BackendError::SignedOutCanUndo;
            throw RequestFailedError(errorCode, "The player isn't known here");
        }
        if (id.empty()) {
            id = world.AddPlayer();
            AddDevice(world.Player(id), sessionToken);
            world.Player(id).FirstDevice = DeviceWorld::Hash(sessionToken);
        }
        return StartSession(world, id, sessionToken);
    });
}

Task<ABackend::Session> DeviceBackend::RequestSession(PlatformProof proof, std::string sessionToken, bool createAccount) {
    return Request(Access::Writes, [this, proof, sessionToken, createAccount](DeviceWorld& world) {
        // Must come first: it gives the account the name and password by which FindByProof then
        // looks for it.
        if (!proof.Previous.empty()) UndoChange(world, proof, sessionToken);
        std::string id = world.FindByProof(proof);
        if (id.empty() && !createAccount) throw RequestFailedError(BackendError::InvalidParameters, "There is no player with that name");
        bool isNew = id.empty();
        if (isNew) {
            id = world.AddPlayer();
            DeviceWorld::AddProof(world.Player(id), proof);
        }
        // The device keeps its token if that already leads to this account. Otherwise the token
        // may belong to another player, so the device gets a new one.
        bool isKnown = world.FindBySessionToken(sessionToken) == id;
        // The device that created the account gets its old token back after it was signed out, so
        // that it still matches FirstDevice. The && matters: the entry in GoneDevices is only
        // erased if the device is the first one.
        bool isFirst =
            world.Player(id).FirstDevice == DeviceWorld::Hash(sessionToken) && world.GoneDevices.erase(DeviceWorld::Hash(sessionToken)) > 0;
        std::string secret = isKnown || isFirst ? sessionToken : NewSecret();
        if (!isKnown) AddDevice(world.Player(id), secret);
        if (isNew) world.Player(id).FirstDevice = DeviceWorld::Hash(secret);
        Session session = StartSession(world, id, secret);
        session.SessionToken = secret;
        return session;
    });
}

// Restores the account on the device on which it was created. The current password isn't added to the former ones, so whoever set it can't
// use it to undo this.
void DeviceBackend::UndoChange(DeviceWorld& world, const PlatformProof& proof, std::string_view sessionToken) const {
    std::string id = world.FindPlayerWhoCanUndo(sessionToken, ServerTime());
    if (id.empty()) return;  // the request has arrived twice, and the change is already undone
    DevicePlayer& player = world.Player(id);
    std::string owner = world.FindOwner(proof);
    // Checked before the name, so that a caller without the former password doesn't learn whether
    // the name is taken.
    if (!player.HadPassword(proof.Previous, ServerTime())) throw RequestFailedError(BackendError::InvalidParameters, "The password is wrong");
    if (!owner.empty() && owner != id) throw RequestFailedError(BackendError::AccountAlreadyLinked, "The name is taken");
    player.FormerPasswords.clear();
    DeviceWorld::AddProof(player, proof);
    world.SignOutOtherDevices(player, "", BackendError::SignedOut, ServerTime());
    // Makes the first device the only one that is signed in. RequestSession then finds the player
    // by this device's token, and lets it keep that token.
    world.GoneDevices.erase(player.FirstDevice);
    player.SessionTokens = {player.FirstDevice};
}

Task<> DeviceBackend::RequestEnd(std::string accessToken) {
    if (accessToken == _unwrittenAccess) _unwrittenAccess.clear();
    co_await Request(Access::Writes, [accessToken](DeviceWorld& world) {
        // Compares hashes, since the file doesn't contain the access token. Session tokens stay,
        // so the device can sign in again. An unknown token ends nothing and causes no error.
        auto isEnded = [hash = DeviceWorld::Hash(accessToken)](const auto& session) { return session.second == hash; };
        for (auto& [id, player] : world.Players) std::erase_if(player.Sessions, isEnded);
        return true;
    });
}

void DeviceBackend::ExpireSessions() {
    WorldFileLock lock(File());
    DeviceWorld world = DeviceWorld::Read(File());
    // Without this, RequireSession would still accept a session that exists only in memory.
    _unwrittenAccess.clear();
    world.Player(PlayerId()).Sessions.clear();
    world.Write(File());
}

void DeviceBackend::AnswerAs(const std::string& playerId) {
    WorldFileLock lock(File());
    DeviceWorld world = DeviceWorld::Read(File());
    // If A has the token a and B has b, a leads to B afterwards. Sessions aren't swapped, so the
    // current access token still works until the next sign-in.
    world.Player(playerId).SessionTokens.swap(world.Player(PlayerId()).SessionTokens);
    world.Write(File());
}

// Functions

void DeviceBackend::RequireSession(const DeviceWorld& world, const std::string& playerId, const std::string& accessToken) const {
    auto found = world.Players.find(playerId);
    bool exists = found != world.Players.end();
    // The file has no hash of this token, so the comparison below would reject it.
    if (exists && accessToken == _unwrittenAccess) return;
    auto matchesToken = [hash = DeviceWorld::Hash(accessToken)](const auto& session) { return session.second == hash; };
    if (!exists || std::ranges::none_of(found->second.Sessions, matchesToken))
        throw RequestFailedError(BackendError::InvalidAccessToken, "The session has expired");
}

static void BreakTexts(Json& items) {
    for (Json& item : items) {
        auto& text = item.at("text").get_ref<std::string&>();
        // Counts bytes and rounds down: a text of 5 bytes keeps 2. This changes the answer, not
        // the stored item.
        text.resize(text.size() / 2);
    }
}

Task<std::string> DeviceBackend::RequestCall(std::string function, Json arguments) {
    Access access = DeviceFunctions::OnlyReads(function) ? Access::Reads : Access::Writes;
    // Player and token are captured when the call is made, so signing out or switching players
    // during the wait doesn't run it for somebody else.
    return Request(access, [this, function, arguments = std::move(arguments), player = PlayerId(), token = AccessToken()](DeviceWorld& world) {
        RequireSession(world, player, token);
        try {
            DeviceFunctions::Caller caller{player, DeviceWorld::Hash(token)};
            auto* codes = _codes.HasValidKey() ? Engine::Assets::Load<PromoCodeConfig>(_codes.Key()) : nullptr;
            Json answer = DeviceFunctions(world, std::move(caller), ServerTime(), _boards.Get(), codes).Call(function, arguments);
            if (Trouble.BreaksTexts && function == "items") BreakTexts(answer);
            return answer.dump();
        } catch (const Json::exception& error) {
            // Reports unsuitable JSON as an error of the request. As it leaves the lambda, changes
            // that the function has already made aren't written.
            throw RequestFailedError(BackendError::InvalidArgument, error.what());
        }
    });
}

Task<std::map<std::string, std::string>> DeviceBackend::GetConfig() {
    // Doesn't call RequireSession, because the settings are available without a player. Values
    // stay JSON, so a string keeps its quotation marks.
    return Request(Access::Reads, [](DeviceWorld& world) {
        std::map<std::string, std::string> config;
        for (const auto& [name, value] : world.Config) config[name] = value.dump();
        return config;
    });
}

void BackendTrouble::Describe(Engine::TypeBuilder<BackendTrouble>& type) {
    using Self = BackendTrouble;
    type.Fields<&Self::OnlyRequest, &Self::FailWith, &Self::OnlyWrites, &Self::LosesAnswers, &Self::BreaksTexts>();
}
void DeviceBackend::Describe(Engine::TypeBuilder<DeviceBackend>& type) {
    using Self = DeviceBackend;
    // The file and the clock's error aren't listed here. They are set by SetFile and
    // SetClockBehind.
    type.Fields<&Self::Trouble, &Self::_boards, &Self::_codes, &Self::_answerSeconds, &Self::_timeoutSeconds>();
}

}  // namespace Orvo::EngineGameServices
