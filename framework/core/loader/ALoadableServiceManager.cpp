/*
 * Loads a manager in a fixed order, with LoadRoutine before the registration, and collects its
 * dependencies in a new set on each call.
 */
#include "framework/core/loader/ALoadableServiceManager.h"

namespace Orvo::Loader {

Engine::Task<> ABaseLoadableServiceManager::Load(ProgressCallback progressCallback) {
    ApplyDestroyProtectionType();
    // LoadRoutine may return an empty task, which isn't awaited.
    if (Engine::Task<> routine = LoadRoutine(std::move(progressCallback))) co_await routine;
    if (!OnLoadedCalledManually()) OnLoaded();
}

ServiceTypes ABaseLoadableServiceManager::GetDependencies() const {
    ServiceTypes dependencies;
    PopulateDependencies(dependencies);
    return dependencies;
}

}  // namespace Orvo::Loader
