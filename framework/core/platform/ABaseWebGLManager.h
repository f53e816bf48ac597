#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/platform/IWebGLPlatformModule.h"

namespace Orvo::Utils {

// What loads after the web's own preparations names this as its dependency.
class IWebGLInitializer : public Core::IService {};

// Ties the game to the portal that shows it: silent while the portal or an advert has the stage. A web build derives from
// it and supplies the module; without one there is nothing to tie.
class ABaseWebGLManager : public Loader::ALoadableServiceManager<ABaseWebGLManager>, public IWebGLInitializer {
public:
    virtual IWebGLPlatformModule* CurrentPlatformModule() const { return nullptr; }

    // These nest: only the last resume ends the silence.
    void OnGamePausedHandler();
    void OnGameResumedHandler();
    // Whatever the others have asked for.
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
