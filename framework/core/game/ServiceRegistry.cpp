#include "framework/core/game/ServiceRegistry.h"

#include "engine/Log.h"
#include "engine/objects/Names.h"
#include "framework/core/events/WeakDelegate.h"

namespace Orvo::Core {

std::vector<AnyService> ServiceRegistry::All() const {
    std::vector<AnyService> services;
    for (const AnyService& service : _services) {
        if (service.object) services.push_back(service);
    }
    return services;
}

void ServiceRegistry::Put(const AnyService& service) {
    static std::size_t places = 0;
    std::size_t& place = service.type->place;
    if (place == 0) place = ++places;
    if (place >= _services.size()) _services.resize(place + 1);
    _services[place] = service;
}

void ServiceRegistry::Wait(const ServiceType& type, Engine::AnyAction callback, Queue queue) {
    auto& [inOrder, newestFirst] = _waiting[&type];
    if (queue == Queue::NewestFirst) {
        AWeakDelegate::AddUnique(newestFirst, std::move(callback));
    } else {
        inOrder.RemoveGone();
        inOrder.AddUnique(std::move(callback));
    }
}

void ServiceRegistry::StopWaiting(const ServiceType& type, const Engine::AnyAction& callback, Queue queue) {
    auto found = _waiting.find(&type);
    if (found != _waiting.end()) found->second[static_cast<std::size_t>(queue)].Remove(callback);
}

void ServiceRegistry::StopWaiting(const AServicesAwaiter& awaiter) {
    std::erase_if(_awaiters, [&](const auto& other) { return other.get() == &awaiter; });
}

void ServiceRegistry::NotifyWaiting(const AnyService& service) {
    NotifyAwaiters();
    auto waiting = _waiting.find(service.type);
    if (waiting == _waiting.end()) return;
    std::string callbackText = fmt::format("A callback that waited for {}", Engine::ShortName(*service.type->info));
    // Checked before each callback, because the previous one may have unregistered or replaced the service. If it was unregistered, the remaining
    // callbacks keep waiting. If it was replaced, they were already called with the new service.
    auto isStillThere = [&] {
        const AnyService* registered = Find(*service.type);
        return registered && registered->address == service.address;
    };
    for (Engine::ListenerList& queue : waiting->second) {
        while (!queue.IsEmpty() && isStillThere()) {
            Engine::AnyAction callback = queue.TakeFirst();
            Engine::Guarded(callbackText, [&] { service.callListener(callback, service.address); });
        }
    }
}

// Iterates from the newest to the oldest, since callbacks may add and remove awaiters and register more services.
void ServiceRegistry::NotifyAwaiters() {
    std::erase_if(_awaiters, [](const auto& awaiter) { return !awaiter->IsValid(); });
    for (std::size_t i = _awaiters.size(); i-- > 0;) {
        if (i >= _awaiters.size() || !_awaiters[i]->IsReady()) continue;
        std::unique_ptr<AServicesAwaiter> ready = std::move(_awaiters[i]);
        _awaiters.erase(_awaiters.begin() + static_cast<std::ptrdiff_t>(i));
        Engine::Guarded("A callback that waited for several services", [&] { ready->InvokeCallback(); });
    }
}

}  // namespace Orvo::Core
