#include "framework/core/loader/ALoadableServiceManager.h"

namespace Orvo::Loader {

Engine::Task<> ABaseLoadableServiceManager::Load(ProgressCallback progressCallback) {
    ApplyDestroyProtectionType();
    co_await LoadRoutine(std::move(progressCallback));
    if (!OnLoadedCalledManually()) OnLoaded();
}

ServiceTypes ABaseLoadableServiceManager::GetDependencies() const {
    ServiceTypes dependencies;
    PopulateDependencies(dependencies);
    return dependencies;
}

}  // namespace Orvo::Loader
