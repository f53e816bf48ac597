/*
 * Routes links to the code that follows them. Loading subscribes to the adapters and starts them,
 * and a link they dispatch arrives in OnDeepLinkReceived. There its action ID is looked up among
 * the defined actions first, then among the dynamic ones registered from code. Both kinds run as
 * tasks that aren't awaited here. If the task of a defined action is cancelled while the
 * application still plays, its link goes into a static list, which outlives this manager and is
 * replayed by the next LoadRoutine.
 */
#include "services/deeplinks/BaseDeepLinkManager.h"

#include "engine/Application.h"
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

// The links that waited when a soft reboot began. The restarted game follows them.
static std::vector<LinkData> interruptedLinks;

// Takes the data by value, because the task can outlast the reference that OnDeepLinkReceived was
// given.
static Engine::Task<> Follow(Engine::Ref<DeepLinkAction> action, LinkData data) {
    try {
        co_await action->Execute(data);
    } catch (const Engine::Cancelled&) {
        if (Engine::Application::IsPlaying()) interruptedLinks.push_back(std::move(data));
        throw;
    }
}

Engine::Task<> BaseDeepLinkManager::LoadRoutine(Loader::ProgressCallback) {
    for (const auto& adapter : _adapters) {
        if (!adapter) continue;
        // Subscribes before Initialize, because an adapter can dispatch a link while it
        // initializes, as UniversalDeepLinkAdapter does with the link that started the game.
        adapter->DeepLinkReceived.AddListener({this, &BaseDeepLinkManager::OnDeepLinkReceived});
        Engine::Guarded(adapter->DisplayName(), [&] { adapter->Initialize(); });
    }
    // The exchange empties the list first. A link that is interrupted again is then added to the
    // new list, not to the one this loop iterates over.
    for (const LinkData& data : std::exchange(interruptedLinks, {})) OnDeepLinkReceived(data);
    co_return;
}

void BaseDeepLinkManager::OnDestroy() {
    ALoadableServiceManager::OnDestroy();
    for (const auto& adapter : _adapters) {
        if (adapter) Engine::Guarded(adapter->DisplayName(), [&] { adapter->Terminate(); });
    }
}

static DeepLinkAction* FindAction(const std::string& id) {
    auto* actions = DeepLinkActionsProvider::Instance();
    return actions ? actions->GetDefinition(id) : nullptr;
}

void BaseDeepLinkManager::OnDeepLinkReceived(const LinkData& data) {
    auto actionId = data.find(ActionKey);
    if (actionId == data.end()) return Debug::LogError("[DeepLink] Could not parse action id from received data");
    if (DeepLinkAction* action = FindAction(actionId->second)) Follow(action, data);
    else if (!TryExecuteDynamicAction(actionId->second, data))
        Debug::LogError(fmt::format("[DeepLink] No action activated for id '{}'", actionId->second));
}

bool BaseDeepLinkManager::RegisterDynamicAction(const std::string& id, DynamicDeepLinkAction action) {
    // An ID of a defined action is refused, because OnDeepLinkReceived would find that one first
    // and the dynamic action would never run. If the ID is already in the map, try_emplace keeps
    // the existing action.
    if (!FindAction(id) && _dynamicActions.try_emplace(id, std::move(action)).second) return true;
    Debug::LogWarning(fmt::format("[DeepLink] Dynamic action with id '{}' already registered.", id));
    return false;
}

// Takes the action by value, because it may be unregistered while it runs.
static Engine::Task<> Execute(DynamicDeepLinkAction action, LinkData data) {
    if (action.Execute) co_await action.Execute(std::move(data));
}

bool BaseDeepLinkManager::TryExecuteDynamicAction(const std::string& id, const LinkData& data) {
    auto found = _dynamicActions.find(id);
    if (found == _dynamicActions.end()) return false;
    DynamicDeepLinkAction action = found->second;
    // Erased before it runs, so the action can register the same ID again. The copy above is
    // needed because erasing destroys the stored one.
    if (action.RemoveAfterExecution) _dynamicActions.erase(found);
    Execute(std::move(action), data);
    return true;
}

void BaseDeepLinkManager::Describe(Engine::TypeBuilder<BaseDeepLinkManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&BaseDeepLinkManager::_adapters>();
}

}  // namespace Orvo::DeepLinking
