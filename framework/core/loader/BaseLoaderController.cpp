#include "framework/core/loader/BaseLoaderController.h"

#include "engine/Type.h"
#include "engine/Application.h"
#include "engine/Assets.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "framework/core/AGame.h"
#include "framework/core/Debug.h"
#include "framework/core/Log.h"
#include "framework/core/Reboot.h"
#include "framework/core/UniversalCrashAnalytics.h"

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

static std::string AtMostTwoDecimals(float value) {
    std::string text = fmt::format("{:.2f}", value);
    text.erase(text.find_last_not_of('0') + 1);
    return text.back() == '.' ? text.substr(0, text.size() - 1) : text;
}

void BaseLoaderController::OnStart() {
    Component::OnStart();
    Run(this, false);
}

void BaseLoaderController::Retry() { Run(this, true); }

// Not a member: the controller may end with its scene before this does.
Engine::Task<> BaseLoaderController::Run(Engine::Ref<BaseLoaderController> self, bool again) {
    try {
        co_await self->Boot(again);
    } catch (const std::exception&) {
        if (self) self->Fail(std::current_exception());
        co_return;
    }
    if (!self) co_return;
    AGame::UnregisterService<IGameLoader>(self.Get());
    if (self->Setup()->UnloadSceneOnComplete()) co_await Engine::Scene::Unload(self->GetObject().GetScene());
    Engine::Assets::UnloadUnused();
}

void BaseLoaderController::Fail(const std::exception_ptr& error) {
    std::string reason = Engine::Log::Describe(error);
    Debug::LogError(Core::Log::I(this) + "The game could not be loaded: " + reason, this);
    Application::ExitStatus = 1;  // unless another attempt succeeds
    _loadFailed.Dispatch(reason);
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
    ReportCrashlyticsProgress();
    _totalLoadWeight = CalculateTotalLoadWeight();

    Engine::Scene& managers = Engine::Scene::Create(std::string(MANAGERS_SCENE_NAME));
    Engine::Scene::SetActive(managers);
    if (AGame* game = AGame::Instance()) {
        Engine::Scene::Move(game->GetObject(), managers);
        game->GetObject().SetAsFirstSibling();
    }
}

Engine::Task<> BaseLoaderController::Boot(bool again) {
    if (!again) Prepare();
    co_await OnLoadStarting();
    again ? _setup->InitializeUnfinished() : _setup->Initialize();
    _currentLoadCompletedWeight = 0;
    _currentLoadingItems.clear();
    for (ALoadItemDefinition* item : _setup->GetValidLoadItems()) {
        if (item->IsLoaded()) _currentLoadCompletedWeight += item->LoadWeight();
        else item->LoadStartedSignal.AddListener({this, &BaseLoaderController::OnItemStarted});
    }
    co_await _setup->Load();
    _setup->Terminate();
    co_await OnLoadEnding();
    _loadTime = static_cast<float>((Engine::Time::RealSinceStart() - _startedAt) * 1000);
    OnLoadCompleted();
    _loadCompleted.Dispatch();

    if (ILoadFinalizer* finalizer = ResolveLoadFinalizer()) co_await finalizer->TryFinalizeLoad();
    _loadFinalized.Dispatch();
    Application::RunInBackground = _setup->ApplicationRunInBackground();
    AGame::SetIsLoaded(true);
    Application::ExitStatus = 0;
}

void BaseLoaderController::OnItemStarted(ALoadItemDefinition& item) {
    _currentLoadingItems.emplace_back(&item);
    item.LoadStartedSignal.RemoveListener({this, &BaseLoaderController::OnItemStarted});
    item.LoadCompletedSignal.AddListener({this, &BaseLoaderController::OnItemCompleted});
}

void BaseLoaderController::OnItemCompleted(ALoadItemDefinition& item) {
    std::erase(_currentLoadingItems, &item);
    _currentLoadCompletedWeight += item.LoadWeight();
    item.LoadCompletedSignal.RemoveListener({this, &BaseLoaderController::OnItemCompleted});
}

float BaseLoaderController::CalculateTotalLoadWeight() const {
    float total = 0;
    for (ALoadItemDefinition* item : _setup->GetValidLoadItems()) total += item->LoadWeight();
    return total;
}

float BaseLoaderController::GetLoadingProgress() const {
    if (_totalLoadWeight <= 0) return 0;
    if (AGame::IsLoaded()) return 1;
    float weight = _currentLoadCompletedWeight;
    for (const auto& item : _currentLoadingItems) weight += item ? item->GetCurrentLoadingWeight() : 0;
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
    while (!AGame::IsLoaded()) {
        co_await Engine::NextFrame();
        float progress = GetLoadingProgress();
        if (progress <= reported + 0.1f) continue;
        reported = progress;
        UniversalCrashAnalytics::SetCustomKey(LOADING_PROGRESS_CRASHLYTICS_KEY, AtMostTwoDecimals(progress));
    }
    UniversalCrashAnalytics::SetCustomKey(LOADING_PROGRESS_CRASHLYTICS_KEY, "100");
}

void BaseLoaderController::Describe(Engine::TypeBuilder<BaseLoaderController>& type) { type.Field("setup", &BaseLoaderController::_setup); }
static const Engine::Described<BaseLoaderController> described;

}  // namespace Orvo::Loader
