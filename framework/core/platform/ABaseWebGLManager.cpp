/*
 * Connects the game to the current WebGL platform module: pausing and resuming switch the audio,
 * and the start and stop of gameplay are passed on to the module. Without a module, loading ends
 * at once and those calls do nothing.
 */
#include "framework/core/platform/ABaseWebGLManager.h"

#include "engine/audio/Audio.h"

namespace Orvo::Utils {

Engine::Task<> ABaseWebGLManager::LoadRoutine(Loader::ProgressCallback) {
    IWebGLPlatformModule* module = CurrentPlatformModule();
    if (!module) co_return;
    // Listeners are added before Initialize, so a pause raised during it already reaches the
    // audio.
    module->OnPause().AddListener({this, &ABaseWebGLManager::OnGamePaused});
    module->OnResume().AddListener({this, &ABaseWebGLManager::OnGameResumed});
    co_await module->Initialize();
}

void ABaseWebGLManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<IWebGLInitializer>();
}

// Undoes RegisterService in reverse order.
void ABaseWebGLManager::UnregisterService() {
    UnregisterAs<IWebGLInitializer>();
    ALoadableServiceManager::UnregisterService();
}

// Counts nested pauses. Starting from 0, two pauses need two resumes before OnGameResumed runs.
void ABaseWebGLManager::OnGamePausedHandler() {
    if (++_pauseCounter <= 1) OnGamePaused();
}

void ABaseWebGLManager::OnGameResumedHandler() {
    if (--_pauseCounter <= 0) OnGameResumed();
}

void ABaseWebGLManager::OnAdVisibilityChanged(bool visible) { visible ? OnGamePaused() : OnGameResumed(); }

void ABaseWebGLManager::OnGamePaused() { Engine::Audio::IsPaused = true; }
void ABaseWebGLManager::OnGameResumed() { Engine::Audio::IsPaused = false; }

void ABaseWebGLManager::GameplayStart() {
    if (IWebGLPlatformModule* module = CurrentPlatformModule()) module->GameplayStart();
}

void ABaseWebGLManager::GameplayStop() {
    if (IWebGLPlatformModule* module = CurrentPlatformModule()) module->GameplayStop();
}

}  // namespace Orvo::Utils
