#pragma once

#include "engine/tasks/Background.h"
#include "services/cloud/backend/DeviceWorld.h"

namespace Orvo::EngineGameServices {

// What designers and tests let go wrong with it.
struct BackendTrouble {
    static void Describe(Engine::TypeBuilder<BackendTrouble>& type);

    int OnlyRequest = 0;  // of that number, counted from 1; 0 for all
    int FailWith = 0;     // this error instead of any answer
    bool OnlyWrites = false;
    bool LosesAnswers = false;  // it does what is asked, and nobody hears of it
    bool BreaksTexts = false;   // what is read has lost its end
};

// A backend without a server: everything lies in a file of this machine, shared by all who play here, and it answers at once, on a plane too.
class DeviceBackend : public ABackend {
public:
    static void Describe(Engine::TypeBuilder<DeviceBackend>& type);
    ~DeviceBackend() override;

    // Two games on this machine that have the same file play in the same world.
    void SetFile(std::filesystem::path file) { _file = std::move(file); }
    std::filesystem::path File() const { return _file.empty() ? DeviceWorld::DefaultFile() : _file; }

    BackendTrouble Trouble;
    void SetAnswerSeconds(float seconds) { _answerSeconds = seconds; }
    // The device's clock is wrong by so much.
    void SetClockBehind(TimeSpan behind) { _clockBehind = behind; }
    int Requests() const { return _requests; }
    // On all devices of the player.
    void ExpireSessions();
    // The stored session leads to another player from now on.
    void AnswerAs(const std::string& playerId);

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
    // What the server would do with a request, after its time and its troubles.
    template <class Work, class Result = std::invoke_result_t<Work&, DeviceWorld&>>
    Engine::Task<Result> Request(Access access, Work work);
    // While the game goes on, as saves are.
    Engine::Task<> Write(std::string text, std::shared_ptr<WorldTurn> turn);
    bool IsWriting() const { return _writing && *_writing && !_writing->IsDone(); }
    Engine::Task<> Finish(int request);
    void FailIfInTrouble(Access access, int request) const;
    bool IsMeant(int request) const { return Trouble.OnlyRequest == 0 || Trouble.OnlyRequest == request; }

    DateTime Now() const { return DateTime::UtcNow() + _clockBehind; }
    Engine::Task<Session> FindOrMakePlayer(std::string sessionToken, bool createAccount);
    // For who is known already, when the file takes nothing more.
    Engine::Task<Session> FindPlayer(std::string sessionToken);
    void RequireSession(const DeviceWorld& world) const;
    // Gives the account back to its owner, on the device on which it was created.
    void Undo(DeviceWorld& world, const PlatformProof& proof, std::string_view sessionToken) const;
    Session Admit(DeviceWorld& world, const std::string& playerId, std::string_view sessionToken) const;

    std::filesystem::path _file;
    Engine::Ref<BoardCycles> _boards;
    Engine::Ref<PromoCodeConfig> _codes;
    float _answerSeconds = 0;
    float _timeoutSeconds = 10;
    TimeSpan _clockBehind{};
    int _requests = 0;
    std::shared_ptr<Engine::Background<bool>> _writing;
    std::string _unwrittenAccess;  // of a session that began on a full device
};

}  // namespace Orvo::EngineGameServices
