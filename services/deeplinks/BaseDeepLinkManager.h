#pragma once

#include <functional>
#include <map>

#include "framework/core/loader/ALoadableServiceManager.h"
#include "services/deeplinks/ADeepLinkAdapter.h"

namespace Orvo::DeepLinking {

// A link action that is defined in code, possibly only for a limited time.
struct DynamicDeepLinkAction {
    bool RemoveAfterExecution = false;  // unregisters the action when a link uses it
    std::function<Engine::Task<>(LinkData)> Execute;
};

// Receives links from all adapters, and runs the action that a link names.
class BaseDeepLinkManager : public Loader::ALoadableServiceManager<BaseDeepLinkManager> {
public:
    static constexpr const char* ActionKey = "act";
    static void Describe(Engine::TypeBuilder<BaseDeepLinkManager>& type);

    void OnDeepLinkReceived(const LinkData& data);
    const std::vector<std::shared_ptr<ADeepLinkAdapter>>& Adapters() const { return _adapters; }

    // Adds an action that links can name by this ID. Returns false if another action already has the ID.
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
