#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"

namespace Orvo::Utils {

// A portal in whose page the game runs. It may stop the game, for an advert or when the player looks elsewhere, and wants
// to know when somebody plays.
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
