#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/loader/ILoadable.h"

namespace Orvo::Loader {

class ABaseLoadableServiceManager : public Core::ABaseServiceManager, public ILoadable, public IDependencyOwner {
public:
    // Ends with the error of LoadRoutine, unregistered, if there is one.
    Engine::Task<> Load(ProgressCallback progressCallback) override;
    ServiceTypes GetDependencies() const override;

protected:
    void OnCreate() final {}

    virtual Engine::Task<> LoadRoutine(ProgressCallback progressCallback) = 0;
    // A manager that wants to be found before its routine ends answers true and calls OnLoaded in it.
    virtual bool OnLoadedCalledManually() const { return false; }
    // Overrides call the base's and add what they need: dependencies.insert(typeid(WorldManager)).
    virtual void PopulateDependencies(ServiceTypes& dependencies) const {}
};

// A manager that the boot loader brings up. All its preparation stands in LoadRoutine, and when that is done it registers:
//
//     class LevelManager : public ALoadableServiceManager<LevelManager> {
//     protected:
//         Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
//     };
template <class T>
class ALoadableServiceManager : public Core::ServiceAs<ABaseLoadableServiceManager, T> {};

}  // namespace Orvo::Loader
