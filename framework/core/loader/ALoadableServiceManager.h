#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/loader/ILoadable.h"

namespace Orvo::Loader {

class ABaseLoadableServiceManager : public Core::ABaseServiceManager, public ILoadable, public IDependencyOwner {
public:
    // Calls LoadRoutine and then registers the service. If LoadRoutine throws, the service isn't registered and the task fails.
    Engine::Task<> Load(ProgressCallback progressCallback) override;
    ServiceTypes GetDependencies() const override;

protected:
    void OnCreate() final {}

    virtual Engine::Task<> LoadRoutine(ProgressCallback progressCallback) = 0;
    // Return true to register the service earlier: LoadRoutine must then call OnLoaded itself.
    virtual bool OnLoadedCalledManually() const { return false; }
    // Adds the services that must be registered before this one loads. Only needed for services that depend on designers' data, because the others
    // are template arguments of the manager.
    virtual void PopulateDependencies(ServiceTypes& dependencies) const {}
};

// A manager that is loaded by the boot loader. It initializes itself in LoadRoutine and is registered afterwards. The template arguments after the
// manager's own class are the services that it needs. Their headers must be included where the manager is created. If one of the services is neither
// registered nor loaded together with the manager, the boot fails:
//
//     class LevelManager : public ALoadableServiceManager<LevelManager, WorldManager, ITimerManager> {
//     protected:
//         Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
//     };
template <class T, class... Dependencies>
class ALoadableServiceManager : public Core::ServiceAs<ABaseLoadableServiceManager, T> {
protected:
    void PopulateDependencies(ServiceTypes& dependencies) const override { (dependencies.insert(typeid(Dependencies)), ...); }
};

}  // namespace Orvo::Loader
