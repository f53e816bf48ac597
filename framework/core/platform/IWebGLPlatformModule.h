#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"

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

}  // namespace Orvo::Utils
