#pragma once

#include "engine/objects/Component.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IService.h"
#include "framework/core/loader/LoadSetupDefinition.h"

namespace Orvo::Loader {

// The boot loader. Registered as a service while it loads.
class IGameLoader : public virtual Core::IService {
public:
    virtual Engine::Signal<>& LoadCompletedSignal() = 0;
    virtual Engine::Signal<>& LoadFinalizedSignal() = 0;
};

struct LoadFailure {
    std::string Reason;  // the reason of the failure in English, for developers
    bool IsDeviceFull = false;
};

// Boots the game: loads all items of a load setup and opens the first view. If that fails, the boot can be retried, and items that are
// already loaded are kept.
class BaseLoaderController : public Engine::Component, public IGameLoader {
public:
    static constexpr std::string_view MANAGERS_SCENE_NAME = "Managers";
    static void Describe(Engine::TypeBuilder<BaseLoaderController>& type);

    LoadSetupDefinition* Setup() const { return _setup.Get(); }
    std::optional<float> LoadTime() const { return _loadTime; }  // in milliseconds; nullopt until loading has finished
    float GetLoadingProgress() const;

    Engine::Signal<>& LoadCompletedSignal() override { return _loadCompleted; }
    Engine::Signal<>& LoadFinalizedSignal() override { return _loadFinalized; }
    // Dispatched when the boot fails. If the signal has no listeners, or there is no player who could retry, the game quits with an error.
    Engine::Signal<LoadFailure>& LoadFailedSignal() { return _loadFailed; }
    // Continues a failed boot at the stage that failed.
    void Retry();

protected:
    void OnStart() override;
    void OnQuit() override;
    void OnDestroy() override;

    virtual Engine::Task<> OnLoadStarting();
    virtual Engine::Task<> OnLoadEnding() { co_return; }
    virtual void OnLoadCompleted();
    virtual ILoadFinalizer* ResolveLoadFinalizer() { return _setup->Finalizer(); }
    virtual Engine::Task<> ReportCrashlyticsProgress();

private:
    // The steps of a boot. Each is completed before the next one starts, so that Retry can continue at the one that failed.
    enum class Stage { Preparing, Loading, Ending, Finalizing, Loaded };
    static Engine::Task<> Run(Engine::Ref<BaseLoaderController> self);
    Engine::Task<> Boot();
    void Prepare();
    Engine::Task<> Load();
    Engine::Task<> End();
    Engine::Task<> Finalize();
    void Fail(const std::exception_ptr& error);

    Engine::Ref<LoadSetupDefinition> _setup;
    ALoadItemDefinition::Items _items;
    float _totalLoadWeight = 0;
    double _startedAt = 0;
    std::optional<float> _loadTime;
    Stage _stage = Stage::Preparing;
    bool _hasFailed = false;
    Utils::SafeSignal<> _loadCompleted;
    Utils::SafeSignal<> _loadFinalized;
    Utils::SafeSignal<LoadFailure> _loadFailed;
};

}  // namespace Orvo::Loader
