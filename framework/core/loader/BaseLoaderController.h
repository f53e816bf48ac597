#pragma once

#include "engine/Component.h"
#include "framework/core/IService.h"
#include "framework/core/loader/LoadSetupDefinition.h"

namespace Orvo::Loader {

// The boot loader, as others find it while it is at work.
class IGameLoader : public virtual Core::IService {
public:
    virtual Engine::Signal<>& LoadCompletedSignal() = 0;
    virtual Engine::Signal<>& LoadFinalizedSignal() = 0;
};

// Turns a load setup into a running game: brings up the services, opens the first view and leaves. A boot that fails says
// so and can be tried again; what had loaded by then is kept.
class BaseLoaderController : public Engine::Component, public IGameLoader {
public:
    static constexpr std::string_view MANAGERS_SCENE_NAME = "Managers";
    static void Describe(Engine::TypeBuilder<BaseLoaderController>& type);

    LoadSetupDefinition* Setup() const { return _setup.Get(); }
    void SetSetup(LoadSetupDefinition* setup) { _setup = setup; }
    std::optional<float> LoadTime() const { return _loadTime; }  // milliseconds, once all is loaded
    float GetLoadingProgress() const;
    float CalculateTotalLoadWeight() const;

    Engine::Signal<>& LoadCompletedSignal() override { return _loadCompleted; }
    Engine::Signal<>& LoadFinalizedSignal() override { return _loadFinalized; }
    // Says what went wrong. Where nobody listens, the game ends with an error.
    Engine::Signal<std::string>& LoadFailedSignal() { return _loadFailed; }
    void Retry();

protected:
    void OnStart() override;

    virtual Engine::Task<> OnLoadStarting();
    virtual Engine::Task<> OnLoadEnding() { co_return; }
    virtual void OnLoadCompleted();
    virtual ILoadFinalizer* ResolveLoadFinalizer() { return _setup->Finalizer(); }
    virtual Engine::Task<> ReportCrashlyticsProgress();

private:
    static Engine::Task<> Run(Engine::Ref<BaseLoaderController> self, bool again);
    void Prepare();
    Engine::Task<> Boot(bool again);
    void Fail(const std::exception_ptr& error);
    void OnItemStarted(ALoadItemDefinition& item);
    void OnItemCompleted(ALoadItemDefinition& item);

    Engine::Ref<LoadSetupDefinition> _setup;
    std::optional<float> _loadTime;
    double _startedAt = 0;
    float _totalLoadWeight = 0;
    float _currentLoadCompletedWeight = 0;
    ALoadItemDefinition::Items _currentLoadingItems;
    Engine::Signal<> _loadCompleted;
    Engine::Signal<> _loadFinalized;
    Engine::Signal<std::string> _loadFailed;
};

}  // namespace Orvo::Loader
