/*
 * Drives a boot through a fixed row of stages. OnStart and Retry both enter Run, which awaits Boot
 * and hands an error to Fail. Boot keeps its place in _stage, so a later Run goes on from there.
 * Prepare collects the items and their total weight, from which GetLoadingProgress works out the
 * value that a separate task sends to the crash analytics. After the last stage, Run unregisters
 * the service and may unload the controller's scene. Two reboot hooks destroy a loader that is
 * still registered and unload the managers' scene.
 */
#include "framework/core/loader/BaseLoaderController.h"

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/content/Files.h"
#include "engine/objects/Scene.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/game/UniversalCrashAnalytics.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"

namespace Orvo::Loader {

using Core::AGame;
using Engine::Application;

static constexpr const char* PLATFORM_CRASHLYTICS_KEY = "Platform";
static constexpr const char* LOADING_CRASHLYTICS_KEY = "Loading";
static constexpr const char* LOADING_PROGRESS_CRASHLYTICS_KEY = "LoadingProgress";

static Engine::Task<> UnloadManagers() {
    if (Engine::Scene* managers = Engine::Scene::Find(BaseLoaderController::MANAGERS_SCENE_NAME)) co_await Engine::Scene::Unload(managers);
}
static const Core::ExecuteOnReboot unloadManagers(Core::RebootPhase::ManagersUnload, UnloadManagers);

// Ends a running boot before anything else is reset, since it could still load or open something.
static void EndBoot() {
    // Run unregisters the service after a finished boot, so there is a loader to destroy only
    // before that. Its OnDestroy terminates the setup.
    if (auto* loader = Engine::As<Engine::Component>(AGame::Service<IGameLoader>())) Engine::DestroyNow(loader);
}
static const Core::ExecuteOnReboot endBoot(std::numeric_limits<int>::min(), EndBoot);

// Cuts trailing zeros and then a bare point: 0.50 becomes 0.5, and 1.00 becomes 1.
static std::string AtMostTwoDecimals(float value) {
    std::string text = fmt::format("{:.2f}", value);
    text.erase(text.find_last_not_of('0') + 1);
    return text.back() == '.' ? text.substr(0, text.size() - 1) : text;
}

void BaseLoaderController::OnStart() {
    Component::OnStart();
    Run(this);
}

// Stops loading, because nothing could be saved any more.
void BaseLoaderController::OnQuit() {
    Component::OnQuit();
    // Disabled before the setup is terminated: if that makes Boot throw, Run sees an inactive
    // controller and doesn't report a failed boot.
    SetEnabled(false);
    if (_setup) _setup->Terminate();
}

void BaseLoaderController::OnDestroy() {
    Component::OnDestroy();
    if (_setup) _setup->Terminate();
}

void BaseLoaderController::Retry() {
    // Clears the flag before Run starts, so that a second call can't start another boot beside it.
    if (std::exchange(_hasFailed, false)) Run(this);
}

// Static, because the controller may be destroyed with its scene before this task ends.
Engine::Task<> BaseLoaderController::Run(Engine::Ref<BaseLoaderController> self) {
    try {
        co_await self->Boot();
    } catch (...) {
        // The controller may have been destroyed, or disabled by OnQuit. The boot was then ended
        // on purpose, and its error isn't a failure to report.
        bool isStillBooting = self && self->IsActiveAndEnabled() && Application::IsPlaying();
        if (isStillBooting) self->Fail(std::current_exception());
        co_return;
    }
    if (!self) co_return;
    AGame::UnregisterService<IGameLoader>(self.Get());
    // The controller isn't used after this, since it may be destroyed with its scene.
    if (self->Setup()->UnloadSceneOnComplete()) co_await Engine::Scene::Unload(self->GetObject().GetScene());
    Engine::Assets::UnloadUnused();
}

static bool IsStorageFull(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const Engine::CantBeWritten&) {
        return true;
    } catch (...) {
        return false;
    }
}

void BaseLoaderController::Fail(const std::exception_ptr& error) {
    std::string reason = Engine::Log::Describe(error);
    Debug::LogError(Core::Log::I(this) + "The game could not be loaded: " + reason, this);
    Application::ExitStatus = 1;  // exit status of the program after a failed boot; reset to 0 if another attempt succeeds
    // Set before the dispatch, so that a listener can call Retry at once.
    _hasFailed = true;
    _loadFailed.Dispatch({std::move(reason), IsStorageFull(error)});
    if (!_loadFailed.HasListeners() || !Application::HasPlayer) Application::Quit();
}

void BaseLoaderController::Prepare() {
    AGame::RegisterService<IGameLoader>(this);
    _loadTime = std::nullopt;
    _startedAt = Engine::Time::RealSinceStart();
    Application::RunInBackground = true;
    Application::SleepAllowed = false;
    AGame::SetIsLoaded(false);
    if (!_setup) throw std::runtime_error("The boot loader has no load setup");
    // Not awaited, since it runs beside the boot until the game is loaded. It waits a frame before
    // it first reads the progress, and by then the items below are collected.
    ReportCrashlyticsProgress();
    for (ALoadItemDefinition* item : _setup->GetValidLoadItems()) {
        _items.emplace_back(item);
        _totalLoadWeight += item->LoadWeight();
    }

    Engine::Scene& managers = Engine::Scene::Create(std::string(MANAGERS_SCENE_NAME));
    Engine::Scene::SetActive(managers);
    if (AGame* game = AGame::Instance()) {
        // The game object goes into the scene that UnloadManagers finds by name on a reboot.
        Engine::Scene::Move(game->GetObject(), managers);
        game->GetObject().SetAsFirstSibling();
    }
}

Engine::Task<> BaseLoaderController::Boot() {
    while (_stage != Stage::Loaded) {
        Stage stage = _stage;
        switch (stage) {
            case Stage::Preparing: Prepare(); break;
            case Stage::Loading: co_await Load(); break;
            case Stage::Ending: co_await End(); break;
            case Stage::Finalizing: co_await Finalize(); break;
            case Stage::Loaded: break;
        }
        // Reached only if the stage didn't throw, and relies on the order of the enum. After an
        // error in Loading, Retry enters Loading again without Prepare, which would otherwise add
        // the items and their weights twice.
        _stage = static_cast<Stage>(static_cast<int>(stage) + 1);
    }
}

Engine::Task<> BaseLoaderController::Load() {
    co_await OnLoadStarting();
    // Repeated on each attempt at this stage, so that parts whose load failed can start again.
    _setup->Initialize();
    co_await _setup->Load();
}

Engine::Task<> BaseLoaderController::End() {
    co_await OnLoadEnding();
    // Counted from Prepare, so it includes the time that a failed boot spent waiting for Retry. It
    // is set before the signal, so that listeners can read it.
    _loadTime = static_cast<float>((Engine::Time::RealSinceStart() - _startedAt) * 1000);
    Engine::Guarded("OnLoadCompleted", [this] { OnLoadCompleted(); });  // exceptions are only logged, because everything is already loaded
    _loadCompleted.Dispatch();
}

Engine::Task<> BaseLoaderController::Finalize() {
    // The result isn't used: a finalizer that had nothing to open doesn't fail the boot, but one
    // that throws does, and Retry then repeats this stage alone.
    if (ILoadFinalizer* finalizer = ResolveLoadFinalizer()) co_await finalizer->TryFinalizeLoad();
    _loadFinalized.Dispatch();
    Application::RunInBackground = _setup->ApplicationRunInBackground();
    AGame::SetIsLoaded(true);
    UniversalCrashAnalytics::SetCustomKey(LOADING_PROGRESS_CRASHLYTICS_KEY, "100");
    Application::ExitStatus = 0;
}

float BaseLoaderController::GetLoadingProgress() const {
    if (_totalLoadWeight <= 0) return 0;
    if (AGame::IsLoaded()) return 1;
    float weight = 0;
    for (const auto& item : _items) weight += item->GetCurrentLoadingWeight();
    // With weights 1 and 3, the first item done and the second at half, this is (1 + 1.5) / 4 =
    // 0.625. The limit of 0.99 leaves 1 to a game that is marked as loaded.
    return std::clamp(weight / _totalLoadWeight, 0.0f, 0.99f);
}

Engine::Task<> BaseLoaderController::OnLoadStarting() {
    UniversalCrashAnalytics::SetCustomKey(PLATFORM_CRASHLYTICS_KEY, "Android");
    UniversalCrashAnalytics::SetCustomKey(LOADING_CRASHLYTICS_KEY, "true");
    UniversalCrashAnalytics::SetReportEnabled(true);
    co_return;
}

void BaseLoaderController::OnLoadCompleted() { UniversalCrashAnalytics::SetCustomKey(LOADING_CRASHLYTICS_KEY, "false"); }

Engine::Task<> BaseLoaderController::ReportCrashlyticsProgress() {
    float reported = 0;
    for (;;) {
        co_await Engine::NextFrame();
        if (AGame::IsLoaded()) co_return;
        float progress = GetLoadingProgress();
        // Measured from the last value sent, to limit the reports: after 0.25, a progress of 0.3
        // is skipped and 0.4 is sent.
        if (progress <= reported + 0.1f) continue;
        reported = progress;
        UniversalCrashAnalytics::SetCustomKey(LOADING_PROGRESS_CRASHLYTICS_KEY, AtMostTwoDecimals(progress));
    }
}

void BaseLoaderController::Describe(Engine::TypeBuilder<BaseLoaderController>& type) { type.Field<&BaseLoaderController::_setup>().Needed(); }

}  // namespace Orvo::Loader
