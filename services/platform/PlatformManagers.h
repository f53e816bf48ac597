#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"

// Places that some platforms fill. Elsewhere they are there, and do nothing.
namespace Entities::WebGL {

// What the page around a game in a browser hears. A build for browsers derives from it.
class WebGLManager : public Orvo::Loader::ALoadableServiceManager<WebGLManager> {
public:
    virtual void GameplayStart() {}
    virtual void GameplayStop() {}
    virtual void TriggerHappyTime() {}  // something to celebrate
    virtual void SyncSaveData() {}

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override { co_return; }
};

}  // namespace Entities::WebGL

namespace Orvo::GooglePlay {

// Where a build for Google Play fits the game's quality to the device.
class PerformanceTunerManager : public Loader::ALoadableServiceManager<PerformanceTunerManager> {
protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override { co_return; }
};

}  // namespace Orvo::GooglePlay
