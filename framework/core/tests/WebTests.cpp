/*
 * Drives a web game manager with a hand-made platform module and checks that audio pauses with the
 * game. The test sets the module, calls Load and then fires the module's pause and resume signals,
 * or calls the manager's handlers directly. Manager only hands out the module pointer, so the test
 * decides when there is one.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/audio/Audio.h"
#include "engine/objects/StageObject.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/platform/ABaseWebGLManager.h"

namespace Orvo::Utils {
namespace {

class Portal : public IWebGLPlatformModule {
public:
    Engine::Signal<>& OnPause() override { return pause; }
    Engine::Signal<>& OnResume() override { return resume; }
    // Completes without suspending, so the test doesn't need to run frames after Load.
    Engine::Task<> Initialize() override { co_return; }
    void Dispose() override {}
    void GameplayStart() override { isPlaying = true; }
    void GameplayStop() override { isPlaying = false; }
    void SyncSaveData() override {}

    Engine::Signal<> pause, resume;
    bool isPlaying = false;
};

class Manager : public ABaseWebGLManager {
public:
    IWebGLPlatformModule* CurrentPlatformModule() const override { return module; }
    IWebGLPlatformModule* module = nullptr;
};

TEST(WebGLManager, PausesAudioWhileThePortalPausesTheGame) {
    Engine::Application application;
    Engine::StageObject& object = Engine::StageObject::Create("game");
    object.AddComponent<Core::DefaultGame>();
    auto& manager = object.AddComponent<Manager>();
    // No module is set yet, and the call must cope with the null pointer.
    manager.GameplayStart();
    Portal portal;
    manager.module = &portal;
    manager.Load([](float) {});
    EXPECT_EQ(Core::AGame::Service<ABaseWebGLManager>(), &manager);
    EXPECT_TRUE(Core::AGame::IsServiceRegistered<IWebGLInitializer>());

    portal.pause.Dispatch();
    EXPECT_TRUE(Engine::Audio::IsPaused);
    portal.resume.Dispatch();
    EXPECT_FALSE(Engine::Audio::IsPaused);

    manager.OnGamePausedHandler();
    // Pauses are counted: after two of them the first resume leaves the audio paused, and the
    // second one starts it again.
    manager.OnGamePausedHandler();
    manager.OnGameResumedHandler();
    EXPECT_TRUE(Engine::Audio::IsPaused);
    manager.OnGameResumedHandler();
    EXPECT_FALSE(Engine::Audio::IsPaused);

    manager.GameplayStart();
    EXPECT_TRUE(portal.isPlaying);
}

}  // namespace
}  // namespace Orvo::Utils
