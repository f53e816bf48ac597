#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"

namespace Orvo::Utils {

// A web portal that hosts the game. It can pause the game, for example during an ad, and is notified when the player starts and stops playing.
class IWebGLPlatformModule {
public:
    virtual ~IWebGLPlatformModule() = default;
    virtual Engine::Signal<>& OnPause() = 0;
    virtual Engine::Signal<>& OnResume() = 0;
    virtual Engine::Task<> Initialize() = 0;
    virtual void Dispose() = 0;
    virtual void GameplayStart() = 0;
    virtual void GameplayStop() = 0;
    virtual void SyncSaveData() = 0;
};

// Registered when the initialization of the web platform is complete, so that other services can depend on it.
class IWebGLInitializer : public Core::IService {};

// Connects the game to the web portal that hosts it and mutes the sound while the portal or a video ad needs it. Web builds derive from this class
// and return the portal's module in CurrentPlatformModule.
class ABaseWebGLManager : public Loader::ALoadableServiceManager<ABaseWebGLManager>, public IWebGLInitializer {
public:
    virtual IWebGLPlatformModule* CurrentPlatformModule() const { return nullptr; }

    // Mute and unmute the sound. If the game was paused several times, the sound returns only after the same number of resumes.
    void OnGamePausedHandler();
    void OnGameResumedHandler();
    // Mutes or unmutes the sound regardless of the counted pauses.
    void OnAdVisibilityChanged(bool visible);

    void GameplayStart();
    void GameplayStop();

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void RegisterService() override;
    void UnregisterService() override;
    virtual void OnGamePaused();
    virtual void OnGameResumed();

private:
    int _pauseCounter = 0;
};

}  // namespace Orvo::Utils
