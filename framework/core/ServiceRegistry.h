#pragma once

#include <memory>
#include <unordered_map>

#include "engine/Listeners.h"
#include "framework/core/AServicesAwaiter.h"
#include "framework/core/IService.h"

namespace Orvo::Core {

// A service, the type under which it is found, and how a callback that wants that type is given it.
struct AnyService {
    AnyService() = default;
    template <ServiceKey T>
    explicit AnyService(T* service)
        : key(&typeid(T)), address(service), object(Engine::As<Engine::Tracked>(service)), callListener(CallListener<T>) {}

    template <ServiceKey T>
    static void CallListener(const Engine::AnyAction& listener, void* service) {
        listener.Call<T&>(*static_cast<T*>(service));
    }

    const std::type_info* key = nullptr;
    void* address = nullptr;  // of the service as its key
    Engine::Ref<Engine::Tracked> object;
    void (*callListener)(const Engine::AnyAction& listener, void* service) = nullptr;
};

// Who is found under which type, and who still waits for whom. One that was destroyed is no longer found.
class ServiceRegistry {
public:
    const AnyService* Find(const std::type_info& key) const {
        auto found = _services.find(&key);
        return found != _services.end() && found->second.object ? &found->second : nullptr;
    }
    std::vector<AnyService> All() const;

    void Put(const AnyService& service) { _services[service.key] = service; }
    void Remove(const std::type_info& key) { _services.erase(&key); }
    void Clear() { _services.clear(); }

    // Callbacks that wait for a type which nobody serves yet. Each is called once.
    enum class Queue { InOrder, NewestFirst };
    void Wait(const std::type_info& key, Engine::AnyAction callback, Queue queue);
    void StopWaiting(const std::type_info& key, const Engine::AnyAction& callback, Queue queue);
    void Wait(std::unique_ptr<AServicesAwaiter> awaiter) { _awaiters.push_back(std::move(awaiter)); }
    void StopWaiting(const AServicesAwaiter& awaiter);
    void TellWhoeverWaits(const AnyService& service);

private:
    void TellAwaiters();

    std::unordered_map<const std::type_info*, AnyService> _services;
    std::unordered_map<const std::type_info*, std::array<Engine::ListenerList, 2>> _waiting;  // one list for each Queue
    std::vector<std::unique_ptr<AServicesAwaiter>> _awaiters;
};

}  // namespace Orvo::Core
