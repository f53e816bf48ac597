/*
 * Picks the store for this session by asking the custom providers one after another, in component
 * order. The first one that delivers a store in time and is active by default wins; otherwise the
 * object's own IStoreController is returned, which may be null.
 */
#include "services/purchasing/StoreChoice.h"

#include "engine/Time.h"
#include "engine/objects/Component.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/definitions/TypeExtensions.h"

namespace Orvo::Purchasing {

static std::string TypeNameOf(const Engine::Ref<ICustomStoreProvider>& provider) {
    auto* component = Engine::As<Engine::Component>(provider.Get());
    return component ? Core::TypeExtensions::GetTypeName(component) : "ICustomStoreProvider";
}

Engine::Task<Engine::Ref<IStoreController>> ChooseStore(Engine::Component& owner, float timeout, PurchaseLog& log) {
    std::vector<Engine::Ref<ICustomStoreProvider>> providers;
    for (ICustomStoreProvider* provider : owner.GetObject().GetComponents<ICustomStoreProvider>()) providers.emplace_back(provider);
    for (auto& provider : providers) {
        // The coroutine waits between providers, so a later one may be gone by now.
        if (!provider) continue;
        std::string name = TypeNameOf(provider);
        std::stop_source cancellation;
        auto resolving = provider->ResolveStoreAsync(cancellation.get_token());
        // Each provider gets the full timeout: two silent ones with 5 seconds each delay the
        // choice by about 10 seconds.
        double giveUpAt = Engine::Time::Now() + timeout;
        if (!resolving.IsDone()) co_await Engine::Until([&] { return resolving.IsDone() || Engine::Time::Now() >= giveUpAt; });
        if (!resolving.IsDone()) {
            log.Warning(fmt::format("Custom store provider '{}' timed out after {}s - skipping.", name, timeout));
            cancellation.request_stop();
            continue;
        }
        Engine::Ref<IStoreController> store;
        try {
            // Result() rethrows what the provider threw. `store` then stays null, and the check
            // below moves on to the next provider.
            store = resolving.Result();
        } catch (const std::exception& error) {
            log.Error(fmt::format("Custom store provider '{}' threw while resolving - skipping. {}", name, error.what()));
        }
        if (!store || !provider || !provider->ActivateByDefault()) continue;
        log.Info(
            fmt::format("Custom store injected: '{}' (via {}) - replacing the native platform store for this session.", store->StoreName(), name));
        co_return store;
    }
    co_return owner.GetObject().GetComponent<IStoreController>();
}

}  // namespace Orvo::Purchasing
