#pragma once

#include <functional>
#include <map>

#include "framework/core/loader/ALoadableServiceManager.h"
#include "services/deeplinks/ADeepLinkAdapter.h"

namespace Orvo::DeepLinking {

// What a link does where only code knows how, or only for a while.
struct DynamicDeepLinkAction {
    bool RemoveAfterExecution = false;  // the first link that names it is the last one
    std::function<Engine::Task<>(LinkData)> Execute;
};

// Takes links from all sides, and starts the action that each of them names.
class BaseDeepLinkManager : public Loader::ALoadableServiceManager<BaseDeepLinkManager> {
public:
    static constexpr const char* ActionKey = "act";
    static void Describe(Engine::TypeBuilder<BaseDeepLinkManager>& type);

    void OnDeepLinkReceived(const LinkData& data);
    const std::vector<std::shared_ptr<ADeepLinkAdapter>>& Adapters() const { return _adapters; }

    // False when something else has that ID.
    bool RegisterDynamicAction(const std::string& id, DynamicDeepLinkAction action);
    void UnregisterDynamicAction(const std::string& id) { _dynamicActions.erase(id); }

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    bool TryExecuteDynamicAction(const std::string& id, const LinkData& data);

    std::vector<std::shared_ptr<ADeepLinkAdapter>> _adapters;
    std::map<std::string, DynamicDeepLinkAction> _dynamicActions;
};

}  // namespace Orvo::DeepLinking
