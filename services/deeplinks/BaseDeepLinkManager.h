#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "services/deeplinks/ADeepLinkAdapter.h"

namespace Orvo::DeepLinking {

// Takes links from all sides, and starts the action that each of them names.
class BaseDeepLinkManager : public Loader::ALoadableServiceManager<BaseDeepLinkManager> {
public:
    static constexpr const char* ActionKey = "act";
    static void Describe(Engine::TypeBuilder<BaseDeepLinkManager>& type);

    void OnDeepLinkReceived(const LinkData& data);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    std::vector<std::shared_ptr<ADeepLinkAdapter>> _adapters;
};

}  // namespace Orvo::DeepLinking
