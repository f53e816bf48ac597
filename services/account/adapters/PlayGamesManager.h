#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/game/AServiceManager.h"
#include "services/account/AAuthAdapter.h"

namespace Orvo::EngineGameServices {

// Access to the player's account in the game service of the phone's system. On a phone, the program that runs the game registers this service. On
// other devices it isn't registered.
class IPlayGames : public Core::IService {
public:
    enum class Status { Success = 0, InternalError = 1, Canceled = 2 };
    virtual Engine::Task<Status> Authenticate(bool automatic) = 0;  // automatic: without a window for the player
    virtual bool IsAuthenticated() const = 0;
    virtual std::string UserId() const = 0;
    virtual std::string UserDisplayName() const = 0;
    // Returns a code that a server can exchange for the player's identity. Each code works only once.
    virtual Engine::Task<std::string> RequestServerSideAccess(bool forceRefresh) = 0;
};

// Signs in to the game service of the phone's system when the game starts.
class PlayGamesManager : public Core::AServiceManager<PlayGamesManager> {
public:
    enum class LoginStatus { Undefined = 0, LoggingIn = 1, LoggedIn = 2, Error = 3, Canceled = 4 };
    static void Describe(Engine::TypeBuilder<PlayGamesManager>& type);

    LoginStatus Status() const;
    bool IsLoggedIn() const { return _signInStatus == IPlayGames::Status::Success; }
    bool IsTryingToLogin() const { return !_signInStatus; }
    bool IsLoggedOut() const { return _signInStatus && !IsLoggedIn(); }

    void Initialize();
    void ManuallyAuthenticate();
    // Returns a code that a server can exchange for the player's identity. Throws if the player isn't signed in to the game service.
    Engine::Task<std::string> GetServerSideAccessCode();
    std::string GetUserID() const;
    std::string GetUserDisplayName() const;

    Utils::SafeSignal<> OnLoggedIn;
    Utils::SafeSignal<LoginStatus> OnStatusChange;

protected:
    void OnStart() override;

private:
    Engine::Task<> Authenticate(bool automatic);

    bool _initializeOnStart = true;
    bool _isLoggingIn = false;
    std::optional<IPlayGames::Status> _signInStatus;
};

}  // namespace Orvo::EngineGameServices
