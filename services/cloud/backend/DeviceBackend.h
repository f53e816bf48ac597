#pragma once

#include "engine/content/AssetReference.h"
#include "engine/tasks/Background.h"
#include "services/cloud/backend/DeviceWorld.h"

namespace Orvo::EngineGameServices {

// Simulates errors, for designers and tests.
struct BackendTrouble {
    static void Describe(Engine::TypeBuilder<BackendTrouble>& type);

    int OnlyRequest = 0;  // number of the request that fails, counted from 1; 0: all requests
    int FailWith = 0;     // error code that is returned instead of an answer
    bool OnlyWrites = false;
    bool LosesAnswers = false;  // requests are executed, but their response is lost
    bool BreaksTexts = false;   // the second half of each loaded text is missing
};

// A backend without a server. All players on this machine share one file, and no connection is needed.
class DeviceBackend : public ABackend {
public:
    static void Describe(Engine::TypeBuilder<DeviceBackend>& type);
    ~DeviceBackend() override;

    // Sets the file. Games that use the same file share their players and leaderboards.
    void SetFile(std::filesystem::path file) { _file = std::move(file); }
    std::filesystem::path File() const { return _file.empty() ? DeviceWorld::DefaultFile() : _file; }

    BackendTrouble Trouble;
    void SetAnswerSeconds(float seconds) { _answerSeconds = seconds; }
    // Simulates a device clock that is behind by this time.
    void SetClockBehind(TimeSpan behind) { _clockBehind = behind; }
    int Requests() const { return _requests; }
    // Ends the player's sessions on all devices.
    void ExpireSessions();
    // Simulates that the session stored on this device belongs to another player.
    void AnswerAs(const std::string& playerId);

    DateTime ServerTime() const override { return DateTime::UtcNow() + _clockBehind; }
    bool IsServerTimeKnown() const override { return true; }
    bool IsAnswering() const override { return Trouble.FailWith != BackendError::NoConnection; }
    Engine::Task<> Initialize(std::string environment) override;
    Engine::Task<std::map<std::string, std::string>> GetConfig() override;

protected:
    Engine::Task<Session> RequestSession(std::string sessionToken, bool createAccount) override;
    Engine::Task<Session> RequestSession(PlatformProof proof, std::string sessionToken, bool createAccount) override;
    Engine::Task<> RequestEnd(std::string accessToken) override;
    Engine::Task<std::string> RequestCall(std::string function, Engine::Json arguments) override;

private:
    enum class Access { Reads, Writes };
    // Runs a request on the data as a server would. Adds the configured delay and errors.
    template <class Work, class Result = std::invoke_result_t<Work&, DeviceWorld&>>
    Engine::Task<Result> Request(Access access, Work work);
    // Writes the file on another thread.
    Engine::Task<> Write(std::string text, std::shared_ptr<WorldFileLock> lock);
    bool IsWriting() const { return _writing && *_writing && !_writing->IsDone(); }
    Engine::Task<> SimulateLostAnswer(int request);
    void ThrowSimulatedError(Access access, int request) const;
    bool IsAffected(int request) const { return Trouble.OnlyRequest == 0 || Trouble.OnlyRequest == request; }

    Engine::Task<Session> FindOrCreatePlayer(std::string sessionToken, bool createAccount);
    // Signs in a known player without changing the data. Used if the file can't be written.
    Engine::Task<Session> FindPlayer(std::string sessionToken);
    void RequireSession(const DeviceWorld& world, const std::string& playerId, const std::string& accessToken) const;
    // Restores the account to its owner, on the device on which it was created.
    void UndoChange(DeviceWorld& world, const PlatformProof& proof, std::string_view sessionToken) const;
    Session StartSession(DeviceWorld& world, const std::string& playerId, std::string_view sessionToken) const;

    std::filesystem::path _file;
    Engine::Ref<BoardCycles> _boards;
    Engine::AssetReference<PromoCodeConfig> _codes;  // missing in a released game, so that players can't read the codes
    float _answerSeconds = 0;
    float _timeoutSeconds = 10;
    TimeSpan _clockBehind{};
    int _requests = 0;
    std::shared_ptr<Engine::Background<bool>> _writing;
    std::string _unwrittenAccess;  // token of a session that couldn't be stored because the disk was full
};

}  // namespace Orvo::EngineGameServices
