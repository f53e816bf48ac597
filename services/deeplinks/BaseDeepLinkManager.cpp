#include "services/deeplinks/BaseDeepLinkManager.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::DeepLinking {

void BaseDeepLinkManager::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    for (const auto& adapter : _adapters) {
        if (adapter) adapter->PopulateDependencies(dependencies);
    }
}

Engine::Task<> BaseDeepLinkManager::LoadRoutine(Loader::ProgressCallback) {
    for (const auto& adapter : _adapters) {
        if (!adapter) continue;
        adapter->DeepLinkReceived.AddListener({this, &BaseDeepLinkManager::OnDeepLinkReceived});
        Engine::Guarded("A source of links", [&] { adapter->Initialize(); });
    }
    co_return;
}

void BaseDeepLinkManager::OnDestroy() {
    ALoadableServiceManager::OnDestroy();
    for (const auto& adapter : _adapters) {
        if (!adapter) continue;
        adapter->DeepLinkReceived.RemoveListener({this, &BaseDeepLinkManager::OnDeepLinkReceived});
        adapter->Terminate();
    }
}

void BaseDeepLinkManager::OnDeepLinkReceived(const LinkData& data) {
    auto named = data.find(ActionKey);
    if (named == data.end()) return Debug::LogError("[DeepLink] Could not parse action id from received data");
    auto* actions = DeepLinkActionsProvider::Instance();
    auto* action = actions ? actions->GetDefinition(named->second) : nullptr;
    if (!action) return Debug::LogError(fmt::format("[DeepLink] No action activated for id '{}'", named->second));
    action->Execute(data);
}

void BaseDeepLinkManager::Describe(Engine::TypeBuilder<BaseDeepLinkManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field("adapters", &BaseDeepLinkManager::_adapters);
}
static const Engine::Described<BaseDeepLinkManager> manager;

}  // namespace Orvo::DeepLinking
