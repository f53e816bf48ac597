#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"

// Interfaces that some platforms implement. On other platforms they do nothing.
namespace Entities::WebGL {

// Informs the web page that contains the game. Builds for browsers derive from it.
class WebGLManager : public Orvo::Loader::ALoadableServiceManager<WebGLManager> {
public:
    virtual void GameplayStart() {}
    virtual void GameplayStop() {}
    virtual void TriggerHappyTime() {}  // called when the player has achieved something, so that the page can celebrate it
    virtual void SyncSaveData() {}

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override { co_return; }
};

}  // namespace Entities::WebGL

namespace Orvo::GooglePlay {

// Adapts the game's quality to the device. Builds for Google Play derive from it.
class PerformanceTunerManager : public Loader::ALoadableServiceManager<PerformanceTunerManager> {
protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override { co_return; }
};

}  // namespace Orvo::GooglePlay
